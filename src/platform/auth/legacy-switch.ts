/*
 * Picks one of two prompts after a launch: the switch to the guest of an earlier installation, or
 * else the reminder to bind the present account. The cheap local checks come first, and the server
 * is asked through offerLegacy when they all pass. An accepted switch runs as an ordinary guest
 * login with the old device id.
 */
import type { Clock } from '@/core/clock'
import { numberOf } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { userAtRest } from '@/kit/pages'
import { queueModal } from '@/utils/modal-queue'
import { isStoredLoginValid, readStoredUserinfo } from '@/utils/session'
import { stored } from '@/utils/stored'
import { getLegacyDeviceId } from './device-id'
import { isGuestUser, type GuestAccount } from './guest-account'
import { scheduleGuestBindReminder } from './guest-prompts'
import type { LoginController } from './login-controller'

/**
 * In seconds, like promptedAt: 7 * 86,400 = 604,800. The delay below is in milliseconds.
 */
const rest = 7 * 86_400
const delayMs = 4000

/** Unix seconds. */
const promptedAt = stored('velk_legacy_switch_prompt_at', { read: numberOf, write: String })

interface LegacySwitchOptions {
  clock: Clock
  guestAccount: Pick<GuestAccount, 'offerLegacy' | 'getLegacyUid'>
  /** Its login leads home. */
  createLogin(): Promise<Pick<LoginController, 'submitLogin'>>
}

/** After a launch: a guest may have another account here, from an earlier installation. Else he is told to bind this one. */
export async function promptLegacyGuestSwitch({ clock, guestAccount, createLogin }: LegacySwitchOptions): Promise<void> {
  const now = clock.now()
  const isDue = Math.floor(now / 1000) - promptedAt.read() >= rest
  let offered = false
  if (isDue && getLegacyDeviceId() && isGuestUser() && isStoredLoginValid(readStoredUserinfo(), now)) {
    // offerLegacy sets false first and its finding later, so the last value counts once it is
    // awaited.
    await guestAccount.offerLegacy((other) => {
      offered = other
    })
  }
  if (!offered) return scheduleGuestBindReminder(clock)
  // Stored before the modal shows: a refusal, or an app closed within the delay, also starts the
  // seven days.
  promptedAt.write(Math.floor(now / 1000))
  clock.after(delayMs, async () => {
    await userAtRest()
    // He may have signed in otherwise during the wait, and then there is no guest left to switch.
    if (isGuestUser()) void offerSwitch(guestAccount.getLegacyUid(), createLogin)
  })
}

async function offerSwitch(uid: number, createLogin: LegacySwitchOptions['createLogin']): Promise<void> {
  const wanted = await queueModal({
    title: '检测到老版游客账号',
    content: `检测到这台设备上有旧版 App 的游客账号（ID ${uid}）。切回后当前账号仍会保留，可随时再切换回来。`,
    confirmText: '切回',
    cancelText: '暂不',
    contentAlign: 'justify',
  })
  if (!wanted) return
  // The uuid given here replaces the device's own, since submitLogin spreads the payload last.
  const reply = await (await createLogin()).submitLogin({ type: 'yk', uuid: getLegacyDeviceId() })
  // Success needs nothing more, as submitLogin has shown its toast and left the view by then.
  if (!succeeded(reply)) toast(reply.message || '切回失败，请重试', { ms: 2500 })
}
