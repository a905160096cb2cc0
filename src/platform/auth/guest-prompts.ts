import type { Clock } from '@/core/clock'
import { numberOf } from '@/core/json'
import { userAtRest } from '@/kit/pages'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { isStoredLoginValid, readStoredUserinfo } from '@/utils/session'
import { stored } from '@/utils/stored'
import { isGuestUser } from './guest-account'

export const bindAccountPage = '/pages/mine/bind-account'

const reminderRest = 3 * 86_400
const reminderDelayMs = 4000

/** Unix seconds. */
const remindedAt = stored('velk_guest_bind_prompt_at', { read: numberOf, write: String })

/** Newcomers play first. */
const hasPlayed = stored('velk_guest_has_played', { read: (value) => String(value) === '1', write: (played) => (played ? '1' : '') })

/** Whoever just plays on as a guest reads what he may lose. */
export async function remindGuestToBind(now = Date.now()): Promise<void> {
  remindedAt.write(Math.floor(now / 1000))
  const wanted = await queueModal({
    everywhere: true,
    title: '绑定账号，防止丢失',
    content:
      '游客账号只保存在这台设备上，换手机、卸载或清除数据后就找不回了。绑定微信、QQ 等账号后，换设备也能登录这个账号，等级分、对局、会员和课程都在。',
    confirmText: '去绑定',
    cancelText: '以后再说',
    contentAlign: 'justify',
  })
  if (wanted) void navigatePage(bindAccountPage)
}

/** After a launch, at most every three days, and not before his first game. */
export function scheduleGuestBindReminder(clock: Clock): void {
  if (!isReminderDue(clock.now())) return
  clock.after(reminderDelayMs, async () => {
    await userAtRest()
    if (isReminderDue(clock.now())) void remindGuestToBind(clock.now())
  })
}

function isReminderDue(now: number): boolean {
  const user = readStoredUserinfo()
  return user?.usertype === 'yk' && isStoredLoginValid(user, now) && hasPlayed.read() && Math.floor(now / 1000) - remindedAt.read() >= reminderRest
}

/** A game of the user's own has ended, and he looks at its result. */
export function noteGuestGame(clock: Clock): void {
  if (!isGuestUser() || hasPlayed.read()) return
  hasPlayed.write(true)
  scheduleGuestBindReminder(clock)
}

/** True when a purchase may go on: what a guest buys would be lost with his device. */
export function requireBoundAccountForPurchase(): boolean {
  if (!isGuestUser()) return true
  const asked = queueModal({
    title: '请先绑定账号',
    content: '游客账号只保存在这台设备上，换手机、卸载或清除数据后就找不回了，买的会员和课程也会跟着丢。绑定微信、QQ 等账号后再购买。',
    confirmText: '去绑定',
    contentAlign: 'justify',
  })
  void asked.then((wanted) => wanted && navigatePage(`${bindAccountPage}?from=pay`))
  return false
}
