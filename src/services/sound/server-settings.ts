import type { SettingName } from '@/core/protocol/settings'
import type { AccountService } from '@/network/members/account-service'
import type { AppSettings } from './app-settings'
import type { SoundPlayer } from './sound-player'

interface ServerSettingsOptions {
  player: Pick<SoundPlayer, 'getSettings' | 'updateSettings'>
  account: Pick<AccountService, 'getSelfSetting' | 'updateSetting'>
  toast(text: string): void
}

/** Two of the switches follow the user to his other devices. */
export function createServerSettings({ player, account, toast }: ServerSettingsOptions) {
  let pushes = 0

  async function push(type: 'sound' | 'message', on: boolean | undefined): Promise<void> {
    if (on === undefined) return
    pushes += 1
    try {
      const { ok, message } = await account.updateSetting(type, on ? 1 : 0)
      if (!ok && message) toast(message)
    } catch {
      // The switch holds on this device; the next change is sent again.
    }
  }

  return {
    pushSoundSettingsToServer({ sound, recvMsg }: Partial<AppSettings>): void {
      void push('sound', sound)
      void push('message', recvMsg)
    },

    async loadSoundSettingsFromServer(): Promise<AppSettings> {
      const before = pushes
      const { sound, message } = await account.getSelfSetting().catch((): Partial<Record<SettingName, number>> => ({}))
      const change = { ...(sound !== undefined && { sound: sound === 1 }), ...(message !== undefined && { recvMsg: message === 1 }) }
      // A switch that the user has turned meanwhile is newer than this answer.
      if (pushes !== before || !Object.keys(change).length) return player.getSettings()
      return player.updateSettings(change)
    },
  }
}
