import type { Clock } from '@/core/clock'
import type { Clip, ClipError } from '@/kit/media'
import type { StoredValue } from '@/utils/stored'
import type { AppSettings } from './app-settings'
import { roomQuickPhrases } from './quick-phrases'

const audioBasePath = '/static/velk-audio'

export const gameSoundNames = [
  'gameChecked', 'gameCheckmate', 'gameEat', 'gameError', 'gameLose', 'gameStalemate', 'gameWin',
] as const
export type GameSoundName = (typeof gameSoundNames)[number]

/** Sounds that keep their clip: a second play cuts off the first one of its key, others go on. */
type PooledKey = 'select' | 'drop' | 'count' | GameSoundName

interface SoundPlayerOptions {
  clock: Clock
  settings: StoredValue<AppSettings>
  createAudio(): Clip
  vibrateShort(): void
  reportError(failure: { key: string; code: string; msg: string }): void
}

/** No phrase takes longer, and a clip that never ends must not keep its listener waiting. */
const longestVoice = 15_000

/** Every sound of the boards. Pages say when, the settings whether, and whose voice it is. */
export class SoundPlayer {
  private readonly options: SoundPlayerOptions
  private settings: AppSettings
  private readonly pool = new Map<PooledKey, Clip>()
  private readonly reported = new Set<PooledKey>()

  constructor(options: SoundPlayerOptions) {
    this.options = options
    this.settings = options.settings.read()
  }

  getSettings(): AppSettings {
    return { ...this.settings }
  }

  /** Another user has signed in: he has his own. */
  reloadSettings(): void {
    this.settings = this.options.settings.read()
  }

  updateSettings(change: Partial<AppSettings>): AppSettings {
    this.settings = { ...this.settings, ...change }
    this.options.settings.write(this.settings)
    if (change.voiceType) this.stopAll()
    return this.getSettings()
  }

  playSelect(): void {
    if (this.settings.sound) this.playPooled('select', 'select')
  }

  playDrop(): void {
    if (this.settings.sound) this.playPooled('drop', 'drop')
  }

  playGameTip(kind: GameSoundName): void {
    if (this.settings.sound) this.speak(kind, 'chess', kind)
  }

  playMoveFeedback({ checked, captured }: { checked?: boolean; captured?: boolean }): void {
    if (checked) this.playGameTip('gameChecked')
    else if (captured) this.playGameTip('gameEat')
    else this.playDrop()
  }

  playCount(seconds: number): void {
    const count = Math.trunc(seconds)
    if (this.settings.sound && this.settings.countVoice && count >= 1 && count <= 10) this.speak('count', 'count', String(count))
  }

  stopCountdown(): void {
    this.pool.get('count')?.stop()
  }

  /** Settles when the voice is over; null when there is none. The name may come from another user. */
  playQuickVoice(name: string): Promise<void> | null {
    const phrase = roomQuickPhrases.find((each) => each.name === name.trim())
    if (!this.settings.sound || !this.settings.quickVoice || !phrase) return null
    return this.playOnce(`message_${this.settings.voiceType}/${phrase.name}`)
  }

  vibrate(): void {
    if (this.settings.vibrate) this.options.vibrateShort()
  }

  /** Voices that play only once go on to their end. */
  stopAll(): void {
    for (const clip of this.pool.values()) clip.stop()
  }

  destroy(): void {
    for (const clip of this.pool.values()) clip.destroy()
    this.pool.clear()
  }

  private speak(key: PooledKey, folder: string, name: string): void {
    if (this.settings.voiceType === 'woman') void this.playOnce(`${folder}_woman/${name}`)
    else this.playPooled(key, `${folder}_man/${name}`)
  }

  private playPooled(key: PooledKey, file: string): void {
    const clip = this.pool.get(key) ?? this.addPooled(key)
    const src = addressOf(file)
    if (!clip.paused) clip.stop()
    if (clip.src !== src) clip.src = src
    clip.play()
  }

  private addPooled(key: PooledKey): Clip {
    const clip = this.options.createAudio()
    this.pool.set(key, clip)
    clip.onError((error) => {
      this.report(key, error)
      if (this.pool.get(key) !== clip) return
      this.pool.delete(key)
      clip.destroy()
    })
    return clip
  }

  private report(key: PooledKey, { errCode, errMsg }: ClipError): void {
    if (this.reported.has(key)) return
    this.reported.add(key)
    this.options.reportError({ key, code: String(errCode), msg: errMsg.slice(0, 80) })
  }

  private playOnce(file: string): Promise<void> {
    const clip = this.options.createAudio()
    clip.src = addressOf(file)
    return new Promise((resolve) => {
      const finish = () => {
        cancel()
        clip.destroy()
        resolve()
      }
      const cancel = this.options.clock.after(longestVoice, finish)
      clip.onEnded(finish)
      clip.onError(finish)
      clip.play()
    })
  }
}

function addressOf(file: string): string {
  return `${audioBasePath}/${file}.mp3`
}
