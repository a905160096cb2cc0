import { proxyRefs, shallowRef } from 'vue'
import type { AppSettings } from '@/services/sound/app-settings'
import { loadSoundSettingsFromServer, pushSoundSettingsToServer, soundPlayer } from '@/wiring'

/** What a page's `PlaySettingsPanel` shows and changes. */
export function useSoundSettings() {
  const settings = shallowRef(soundPlayer.getSettings())
  return proxyRefs({
    settings,
    /** As soon as the user is signed in. */
    async load(): Promise<void> {
      settings.value = await loadSoundSettingsFromServer()
    },
    change(change: Partial<AppSettings>): void {
      settings.value = soundPlayer.updateSettings(change)
      pushSoundSettingsToServer(change)
    },
  })
}
