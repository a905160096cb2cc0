import { record } from '@/core/json'
import { stored } from '@/utils/stored'

/** The switches of this device for sounds, voices and the chat of a room. */
export interface AppSettings {
  /** Off: no sound and no voice at all. */
  sound: boolean
  voiceType: 'man' | 'woman'
  /** The last ten seconds of a clock, spoken. */
  countVoice: boolean
  quickVoice: boolean
  recvMsg: boolean
  vibrate: boolean
}

export const defaultSettings: AppSettings = {
  sound: true,
  voiceType: 'man',
  countVoice: true,
  quickVoice: true,
  recvMsg: true,
  vibrate: false,
}

export const storedSettings = stored('__velk_settings__', { read: readSettings })

/** What another version of the app has stored beside its switches stays there. */
function readSettings(value: unknown): AppSettings {
  const known = record(value)
  const read = (name: Exclude<keyof AppSettings, 'voiceType'>) => {
    const setting = known[name]
    return typeof setting === 'boolean' ? setting : defaultSettings[name]
  }
  return {
    ...known,
    sound: read('sound'),
    voiceType: known.voiceType === 'woman' ? 'woman' : 'man',
    countVoice: read('countVoice'),
    quickVoice: read('quickVoice'),
    recvMsg: read('recvMsg'),
    vibrate: read('vibrate'),
  }
}
