/*
 * Runs the whole playback composable against a pretend service, device file and account, all held
 * in one object that each test adjusts. What the composable tells the service and what it shows
 * the user land in the same list, so the tests can check order as well as content. The player is
 * played by calling playerEvents directly, without any video element.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { removeItem, writeItem } from '@/kit/storage'
import { setOffline } from '@/network/connection/connection-state'
import type { SectionPlay } from '@/network/lessons/lesson-api'
import { savePlayPosition } from './play-positions'
import { useLessonPlayback } from './playback'

/**
 * Ten minutes are 600 seconds: a place at 595 is still resumed, while 599 counts as the end and
 * starts from 0.
 */
const section = { ok: true, errno: 0, message: '', videourl: 'http://here/film.mp4', playtime: 0, videotime: '10:00', sectiontype: 1, content: '' }

/** What the service has heard, and how it answers. */
const service = vi.hoisted(() => ({ heard: [] as string[], settings: {} as object, isDeaf: false, file: null as object | null, answer: async (_id: string): Promise<unknown> => null }))

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => service.heard.push(text) }))
vi.mock('@/wiring', () => ({
  ensureSocketConnected: async () => {},
  lessonDownloads: {
    findPlayable: async () => service.file,
    markDamaged: (_lesson: string, id: string) => service.heard.push(`${id} is damaged`),
  },
  accountService: { getSelfSetting: async () => service.settings },
}))
vi.mock('@/page-services', () => ({
  lessonApi: {
    fetchSectionPlay: (_lesson: string, id: string) => service.answer(id),
    async saveLessonProgress(_lesson: string, id: string, seconds: number) {
      service.heard.push(`${id} at ${Math.trunc(seconds)}`)
      return true
    },
    async reportRealPlayTime(seconds: number) {
      // Written down even when the service is deaf: it heard the number, but its answer says
      // otherwise. Reports of 0 seconds are left out.
      if (seconds > 0) service.heard.push(`watched ${seconds}`)
      return !service.isDeaf
    },
  },
}))

const signIn = (uid: number | null) => (uid ? writeItem('userinfo', { uid }) : removeItem('userinfo'))
/**
 * Reading empties the list, so each check sees only what came since the last one.
 */
const heard = () => service.heard.splice(0)

function answerWith(fields: Partial<SectionPlay>): void {
  service.answer = async (id) => ({ ...section, id, ...fields })
}

beforeEach(() => {
  signIn(7)
  service.settings = {}
  service.file = null
  answerWith({})
})
afterEach(() => {
  // The connection state and the stored places outlive a test, so they are put back before the
  // next.
  setOffline(false)
  removeItem('lesson:playpos')
  heard()
})

/** Four reports a second, as browsers send them. */
function watchFilm(playback: ReturnType<typeof useLessonPlayback>, from: number, to: number): void {
  // Quarters are exact in floating point, so the loop does reach `to`: from 0 to 80 makes 321
  // reports.
  for (let at = from; at <= to; at += 0.25) playback.playerEvents.timeupdate(at)
}

it.each([
  ['where the service says', 100, null, 100],
  ['further on, where only this device knows it', 100, 150, 150],
  ['not for a second more', 100, 101, 100],
  ['in the last seconds', 595, null, 595],
  ['at the beginning, after the end', 599, null, 0],
])('goes on %s', async (_name, playtime, here, start) => {
  answerWith({ playtime })
  // Saved under the signed-in user 7 and not yet marked as sent, so it may compete with the
  // service's place.
  if (here) savePlayPosition('1', 's', here)
  const playback = useLessonPlayback()
  await playback.loadSectionPlay('1', 's')
  expect(playback.playInitialTime).toBe(start)
  // A place that only the device knew is also told to the service, before the message. With 100
  // against 150 both are heard; with 100 against 101 only the message is; a start at 0 is silent.
  expect(heard()).toEqual([...(start === here ? [`s at ${here}`] : []), ...(start ? ['已为您定位到上次播放位置'] : [])])
})

it('leaves the last word to the service once it knows a place, and keeps the places of others to themselves', async () => {
  const playback = useLessonPlayback()
  await playback.loadSectionPlay('1', 's')
  watchFilm(playback, 0, 80)
  playback.flushPlayback()
  // The report goes out asynchronously, so it is waited for before the service changes its answer.
  await expect.poll(() => service.heard).toContain('s at 80')
  answerWith({ playtime: 20 })
  await playback.loadSectionPlay('1', 's')
  // The device still holds 80, but as the service has taken it, the service's 20 counts, though it
  // is earlier.
  expect(playback.playInitialTime).toBe(20)

  savePlayPosition('1', 's', 300)
  // The 300 belongs to user 7; user 8 must not be sent there.
  signIn(8)
  await playback.loadSectionPlay('1', 's')
  expect(playback.playInitialTime).toBe(20)
})

it('counts what was watched, not what was skipped, and keeps it while there is no network', async () => {
  const playback = useLessonPlayback()
  await playback.loadSectionPlay('1', 's')
  const { timeupdate, seek, pause } = playback.playerEvents
  // These 33 seconds are told in two parts: 30 while the film runs, and the other 3 at the pause.
  watchFilm(playback, 0.25, 33.25)
  for (const at of [34, 35, 36]) {
    // Each seek breaks the count, so the steps to 34, 35 and 36 add nothing although they are
    // short.
    seek()
    timeupdate(at)
  }
  // A leap from 36 to 80 isn't counted either, even with no seek announced.
  timeupdate(80)
  pause()
  expect(heard().filter((one) => one.startsWith('watched'))).toEqual(['watched 30', 'watched 3'])
  setOffline(true)
  // Thirty seconds without a network stay untold, and are not lost.
  watchFilm(playback, 80, 110)
  pause()
  expect(heard()).toEqual([])
  setOffline(false)
  // At once with what comes next: the service believes nobody who has watched for longer than since he told it last.
  watchFilm(playback, 110, 125)
  pause()
  // The 30 that were kept and the 15 from 110 to 125 go out as one number.
  expect(heard()).toContain('watched 45')
  setOffline(true)
  watchFilm(playback, 125, 135)
  pause()
  setOffline(false)
  // Loading a section also hands over what is left, here the 10 seconds from 125 to 135.
  await playback.loadSectionPlay('1', 's')
  expect(heard()).toContain('watched 10')
})

it('tells again what was watched when the service may not have heard it', async () => {
  const playback = useLessonPlayback()
  await playback.loadSectionPlay('1', 's')
  service.isDeaf = true
  watchFilm(playback, 0.25, 20.25)
  playback.playerEvents.pause()
  // Lets the refusing answer be dealt with before the service hears again.
  await new Promise(setImmediate)
  service.isDeaf = false
  watchFilm(playback, 20.5, 30.25)
  playback.playerEvents.pause()
  // The refused 20 are put back and told with the next 10 as 30, so a report counts as done only
  // once it is confirmed.
  expect(heard().filter((one) => one.startsWith('watched'))).toEqual(['watched 20', 'watched 30'])
})

it('plays the section that was chosen last, whichever answer comes first', async () => {
  const answers = new Map<string, (play: SectionPlay) => void>()
  // Each request stays open until the test answers it by its id.
  service.answer = (id) => new Promise((resolve) => answers.set(id, resolve))
  const playback = useLessonPlayback()
  const loads = ['a', 'b'].map((id) => playback.loadSectionPlay('1', id))
  // The later choice is answered first. The answer for a comes afterwards and must change neither
  // section nor address; its load gives false.
  for (const id of ['b', 'a']) answers.get(id)?.({ ...section, id, videourl: id })
  expect(await Promise.all(loads)).toEqual([false, true])
  expect([playback.playSectionid, playback.playSrc, playback.playLoading]).toEqual(['b', 'b', false])
})

// 0 goes on to the next section, 1 calls neither handler and doesn't count as over, and 2 stops.
it.each([
  [0, 'next', true],
  [1, '', false],
  [2, 'stop', true],
])('does at the end what the user likes: %i', async (play_over, wanted, isOver) => {
  service.settings = { play_over }
  const did: string[] = []
  const playback = useLessonPlayback({ playNextSection: () => did.push('next'), onPlayOverStop: () => did.push('stop') })
  await playback.loadSectionPlay('1', 's')
  // The setting is fetched on its own, and the end must not come before it is known.
  await expect.poll(() => playback.playOverMode).toBe(play_over)
  watchFilm(playback, 0, 12)
  playback.playerEvents.ended()
  expect([did.join(), playback.isOver]).toEqual([wanted, isOver])
  // Whatever the mode, the place reached is told at the end.
  expect(heard()).toContain('s at 12')
})

it('shows a player until something else has to be said', async () => {
  const playback = useLessonPlayback()
  expect(playback.showsPlayer).toBe(true)
  service.answer = () => Promise.reject(new Error('offline'))
  await playback.loadSectionPlay('1', 's')
  expect([playback.showsPlayer, playback.play?.message]).toEqual([false, '加载失败，请重试'])
  answerWith({})
  playback.retryPlay()
  // The player is back at once, before the new answer has come.
  expect(playback.showsPlayer).toBe(true)
  await expect.poll(() => playback.playSrc).toBe(section.videourl)
  // No device file is playing here, so an error of the player leaves nothing to fall back on and
  // the message takes its place.
  playback.playerEvents.error()
  expect(playback.showsPlayer).toBe(false)
  // A section without an address gets no player, although the service answered properly.
  answerWith({ videourl: '' })
  await playback.loadSectionPlay('1', 's')
  expect(playback.showsPlayer).toBe(false)
})

it('plays what is on the device, also without the service, and the film of the service when its file is damaged', async () => {
  service.file = { pid: '1', sid: 's', url: 'blob:film', videotime: '10:00', sectiontype: 1 }
  const playback = useLessonPlayback()
  await playback.loadSectionPlay('1', 's')
  expect([playback.playSrc, ...heard()]).toEqual(['blob:film', '已为您播放下载文件，请放心观看'])
  watchFilm(playback, 0, 80)
  playback.flushPlayback()
  await expect.poll(() => service.heard).toContain('s at 80')

  service.answer = () => Promise.reject(new Error('offline'))
  await playback.loadSectionPlay('1', 's')
  // With the service out of reach even a place that it has taken already counts, so the film goes
  // on at 80.
  expect([playback.playSrc, playback.playInitialTime]).toEqual(['blob:film', 80])
  heard()
  // Another screen can't open the device's own file. As the service gave no address, only the
  // message comes and the panel stays shut.
  playback.cast({ openCastPanel: async () => {} })
  expect(heard()).toEqual(['离线缓存的课时需联网后才能投屏'])

  answerWith({})
  // An error while the device's file plays is put down to that file, which is marked by its
  // section id.
  playback.playerEvents.error()
  expect(heard()).toEqual(['s is damaged'])
  // The pretend downloads still offer the file, so it is the playback that has to remember not to
  // take it again.
  await playback.loadSectionPlay('1', 's')
  expect(playback.playSrc).toBe(section.videourl)
})

it('shows another screen the film of the service, from where the file of this device was', async () => {
  service.file = { pid: '1', sid: 's', url: 'blob:film', videotime: '10:00', sectiontype: 1 }
  const playback = useLessonPlayback()
  await playback.loadSectionPlay('1', 's')
  watchFilm(playback, 0, 5)
  playback.cast({ openCastPanel: async () => void service.heard.push('screens') })
  // Checked without waiting: cast changes the address and the starting place at once, here to 5
  // seconds, and the panel is the last thing asked for.
  expect([playback.playSrc, playback.playInitialTime, heard().at(-1)]).toEqual([section.videourl, 5, 'screens'])
})
