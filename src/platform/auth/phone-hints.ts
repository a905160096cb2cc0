import { numberOf, parseJsonText, record } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import type { AccountService } from '@/network/members/account-service'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { readStoredUserinfo } from '@/utils/session'
import { stored } from '@/utils/stored'
import type { LoginResult } from './auth-service'

/** These sign in on their own devices only. */
const devices: Readonly<Record<string, { name: string; device: string }>> = {
  apple: { name: 'Apple', device: 'iPhone / iPad' },
  huawei: { name: '华为账号', device: '鸿蒙手机' },
}

const phonePage = '/pages/mine/phone'
const rest = 7 * 86_400

/** When each user saw a hint, by uid, in unix seconds. */
const shownAt = { read: (value: unknown) => record(parseJsonText(value)), write: JSON.stringify }
const loginHint = stored('velk_phone_bind_hint_login', shownAt)
const payHint = stored('velk_phone_bind_hint_pay', shownAt)

interface PhoneHintsOptions {
  account: Pick<AccountService, 'getSelfMemberInfo'>
  /** Signs out and opens the login page. */
  loginAnew(): void
}

/** Tells people whose login holds on one kind of device that a mobile number leads them back from everywhere. */
export class PhoneHints {
  private readonly options: PhoneHintsOptions

  constructor(options: PhoneHintsOptions) {
    this.options = options
  }

  /** After a login at a provider. */
  async promptAfterProviderLogin(provider: string, result: LoginResult): Promise<void> {
    const known = devices[provider]
    if (!known || !succeeded(result)) return
    const uid = String(readStoredUserinfo()?.uid ?? '')
    if ('isNew' in result && result.isNew) {
      const other = await queueModal({
        everywhere: true,
        title: '这是一个新账号',
        content: `你刚用${known.name}登录新建了账号${uid && `（ID ${uid}）`}。如果以前用微信 / QQ 登录过，请退出后改用原来的方式登录，会员和棋谱都在原来的账号里。`,
        confirmText: '换方式登录',
        cancelText: '就用这个账号',
        contentAlign: 'justify',
      })
      if (other) this.options.loginAnew()
      return
    }
    if (!(await this.isDue(loginHint, uid))) return
    const wanted = await queueModal({
      everywhere: true,
      title: '绑定手机号，换设备也能登录',
      content: `${known.name}登录只能在${known.device}上用。绑定手机号后，换手机、用电脑或网页也能登录这个账号，会员和棋谱不会丢。`,
      confirmText: '去绑定',
      cancelText: '以后再说',
      contentAlign: 'justify',
    })
    if (wanted) void navigatePage(phonePage)
  }

  /** Whether the purchase goes on; else the user binds his number first. */
  async promptBindPhoneBeforePurchase(): Promise<boolean> {
    const user = readStoredUserinfo()
    const known = devices[user?.usertype ?? '']
    if (!known || !(await this.isDue(payHint, String(user?.uid ?? '')))) return true
    const wanted = await queueModal({
      title: '先绑个手机号？',
      content: `这个账号只能用${known.name}登录。绑定手机号后，换设备也能找回会员和已购课程。`,
      confirmText: '去绑定',
      cancelText: '继续购买',
      contentAlign: 'justify',
    })
    if (wanted) void navigatePage(phonePage)
    return !wanted
  }

  /** Each hint comes once in seven days, and never to somebody with a number; from then on it counts as shown. */
  private async isDue(hint: typeof loginHint, uid: string): Promise<boolean> {
    const now = Math.floor(Date.now() / 1000)
    if (!uid || now - numberOf(hint.read()[uid]) < rest || (await this.hasBoundPhone())) return false
    hint.write({ ...hint.read(), [uid]: now })
    return true
  }

  /** Without an answer nobody is bothered. */
  private async hasBoundPhone(): Promise<boolean> {
    try {
      const member = await this.options.account.getSelfMemberInfo()
      const mobile = String(member.mobile ?? '').trim().toLowerCase()
      return Object.keys(member).length === 0 || (mobile !== '' && mobile !== 'null')
    } catch {
      return true
    }
  }
}
