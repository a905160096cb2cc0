/*
 * Checks the player, the stored settings and their exchange with the server without real audio or
 * a real clock. Fake clips land in one shared list in the order of their creation, and a test ends
 * or breaks one by calling the handler that the player has registered on it. Time moves only when
 * a test advances the manual clock, and settings go through the storage kit under one key. That
 * key, the list, the clock and the report mock are reset before each test, so that no state
 * carries over.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { Clip, ClipError } from '@/kit/media'
import { readItem, removeItem, writeItem } from '@/kit/storage'
import { defaultSettings, storedSettings } from './app-settings'
import { createServerSettings } from './server-settings'
import { SoundPlayer } from './sound-player'

const key = '__velk_settings__'

class FakeClip implements Clip {
  src = ''
  paused = true
  gone = false
  fail: (error: ClipError) => void = () => undefined
  end: () => void = () => undefined
  play = () => void (this.paused = false)
  stop = () => void (this.paused = true)
  /**
   * Marks the clip as paused too, so a destroyed clip drops out of what `playing` lists.
   */
  destroy = () => void (this.paused = this.gone = true)
  onError(handler: (error: ClipError) => void) {
    this.fail = handler
  }
  onEnded(handler: () => void) {
    this.end = handler
  }
}

let clips: FakeClip[]
let clock: ManualClock
const reportError = vi.fn()

function makePlayer(): SoundPlayer {
  const createAudio = () => {
    const clip = new FakeClip()
    clips.push(clip)
    return clip
  }
  return new SoundPlayer({ clock, settings: storedSettings, createAudio, vibrateShort: () => undefined, reportError })
}

const playing = () => clips.filter(({ paused }) => !paused).map(({ src }) => src.replace('/static/velk-audio/', ''))

beforeEach(() => {
  removeItem(key)
  clips = []
  clock = new ManualClock()
  reportError.mockClear()
})

describe('the player', () => {
  // Each row gets a fresh player, and the expected paths stand in the order in which clips were
  // created, not played. In the first row the second drop reuses its pooled clip, so it is listed
  // once and first. A count of 10.7 is cut to 10, and 9 then takes over the same clip.
  it.each<[string, string | null, (player: SoundPlayer) => void]>([
    ['a selection over a drop', 'drop.mp3 select.mp3', (player) => [player.playDrop(), player.playSelect(), player.playDrop()]],
    ['check before capture', 'chess_man/gameChecked.mp3', (player) => player.playMoveFeedback({ checked: true, captured: true })],
    ['one count at a time', 'count_man/9.mp3', (player) => [player.playCount(10.7), player.playCount(9)]],
    ['no other counts', '', (player) => [0.5, 11, Number.NaN].forEach((seconds) => player.playCount(seconds))],
    ['no phrase that it does not know', '', (player) => player.playQuickVoice('../count_man/1')],
  ])('plays %s', (_, expected, play) => {
    play(makePlayer())
    expect(playing().join(' ')).toBe(expected)
  })

  it('keeps quiet when told to, and speaks with the chosen voice', () => {
    const player = makePlayer()
    player.updateSettings({ sound: false })
    player.playSelect()
    player.playGameTip('gameWin')
    expect([player.playQuickVoice('dayi'), clips]).toEqual([null, []])
    player.updateSettings({ sound: true })
    player.playDrop()
    // Changing the voice stops the pooled drop. The two sounds that follow use clips outside the
    // pool, so neither `stopCountdown` nor `stopAll` reaches them.
    player.updateSettings({ voiceType: 'woman' })
    player.playCount(3)
    player.playGameTip('gameWin')
    player.stopCountdown()
    player.stopAll()
    expect(playing()).toEqual(['count_woman/3.mp3', 'chess_woman/gameWin.mp3'])
  })

  it('tells when a phrase is over, in the end by itself', async () => {
    const player = makePlayer()
    const over = vi.fn()
    void player.playQuickVoice('dayi')?.then(over)
    clips[0].end()
    await clock.advance(0)
    expect([over.mock.calls.length, clips[0].gone, clock.pending]).toEqual([1, true, 0])
    void player.playQuickVoice(' dayi ')?.then(over)
    // Nothing ends this second clip, so only the limit of 15,000 ms can finish it: still waiting
    // at 14,999, over one millisecond later.
    await clock.advance(14_999)
    expect(over).toHaveBeenCalledTimes(1)
    await clock.advance(1)
    expect([over.mock.calls.length, clips[1].gone]).toEqual([2, true])
  })

  it('reports a broken sound once and tries it afresh', () => {
    const player = makePlayer()
    // A failed clip leaves the pool, so the second drop creates clip 1. Its key is already marked
    // as reported, so the second failure is not reported.
    for (const clip of [0, 1]) {
      player.playDrop()
      clips[clip].fail({ errCode: 4, errMsg: 'x'.repeat(100) })
      expect(clips[clip].gone).toBe(true)
    }
    expect(reportError).toHaveBeenCalledExactlyOnceWith({ key: 'drop', code: '4', msg: 'x'.repeat(80) })
  })
})

describe('the settings', () => {
  it('are read over the defaults and written whole', () => {
    for (const broken of ['x', null, [1]]) {
      writeItem(key, broken)
      expect(makePlayer().getSettings()).toEqual(defaultSettings)
    }
    // The voice 5 falls back to 'man', while `later`, which is no known switch, survives the
    // write.
    writeItem(key, { vibrate: true, voiceType: 5, later: 1 })
    makePlayer().updateSettings({ quickVoice: false })
    expect(readItem(key)).toEqual({ ...defaultSettings, vibrate: true, quickVoice: false, later: 1 })
  })

  it('follow the server, and it follows them', async () => {
    const player = makePlayer()
    const getSelfSetting = vi.fn(() => Promise.resolve<{ sound?: number; message?: number }>({ sound: 0, message: 1 }))
    const updateSetting = vi.fn(() => Promise.resolve({ ok: false, message: '请稍候' }))
    const toast = vi.fn()
    const server = createServerSettings({ player, account: { getSelfSetting, updateSetting }, toast })
    expect(await server.loadSoundSettingsFromServer()).toEqual({ ...defaultSettings, sound: false })

    getSelfSetting.mockRejectedValueOnce(new Error('offline'))
    expect(await server.loadSoundSettingsFromServer()).toMatchObject({ sound: false })

    // Not awaited yet: the push below raises the counter before this answer is handled, so its
    // `sound: 0` is dropped.
    const late = server.loadSoundSettingsFromServer()
    const change = { sound: true, voiceType: 'woman' } as const
    player.updateSettings(change)
    server.pushSoundSettingsToServer(change)
    expect(await late).toMatchObject({ sound: true })
    expect(updateSetting).toHaveBeenCalledExactlyOnceWith('sound', 1)
    expect(toast).toHaveBeenCalledExactlyOnceWith('请稍候')
  })
})
