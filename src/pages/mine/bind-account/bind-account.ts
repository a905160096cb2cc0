/*
 * Lets a guest tie a provider's account to the guest account. A choice runs through authorising,
 * binding and finishing, with one choice at a time. When the provider's account already belongs to
 * another user, a dialog offers to sign in to that one instead. A user who is no guest is told so
 * and led off the page.
 */
import { proxyRefs, ref } from 'vue'
import type { ProviderName } from '@/core/protocol/providers'
import { succeeded } from '@/core/protocol/result'
import { device } from '@/kit/device'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { onPage, relaunch, usePage } from '@/kit/pages'
import { toUserErrorText } from '@/network/user-error-text'
import { createLoginController, providerLogin } from '@/page-services'
import type { LoginPayload } from '@/platform/auth/auth-service'
import { isGuestUser, type BindAnswer, type BindConflict } from '@/platform/auth/guest-account'
import { queueModal } from '@/utils/modal-queue'
import { isTopPage, navigateBackOrHome } from '@/utils/navigation'
import { homeRoute } from '@/utils/product'
import { guestAccount } from '@/wiring'

/**
 * Leaves the toast readable before the page goes away.
 */
const leaveMs = 1200
const longToastMs = 2500

/** What the account of a company is called in a sentence. */
const accountNames: Readonly<Record<ProviderName, string>> = { weixin: '微信', qq: 'QQ', apple: 'Apple ID', huawei: '华为账号' }

/** A guest joins a company's account to his own, or signs in to the account that it belongs to already. */
export function useBindAccount() {
  const page = usePage()
  /** null until it is known which there are. */
  const channels = ref<ProviderName[] | null>(null)
  // Held through the conflict dialog and the sign-in that may follow, so a second tap can't start
  // another authorisation meanwhile.
  let busy = false

  onPage({
    onLoad() {
      if (!isGuestUser()) {
        toast('当前账号无需绑定')
        leaveSoon()
      }
      void providerLogin.available().then((names) => {
        // Apple is offered on iOS only, and huawei never gets into this list.
        channels.value = names.filter((name) => name === 'weixin' || name === 'qq' || (name === 'apple' && device.platform === 'ios'))
      })
    },
  })

  async function choose(provider: ProviderName) {
    if (busy) return
    busy = true
    const payload = await authorise(provider)
    // Null means that authorising failed and the user has been told, so only the flag is left to
    // clear.
    if (payload) {
      showLoading('绑定中…', true)
      const answer = await guestAccount.bind(provider, payload)
      hideLoading()
      await finish(answer, provider, payload)
    }
    busy = false
  }

  // Turns a failure into a toast and null. The finally hides the loading sign on either path,
  // before the caller shows its own.
  async function authorise(provider: ProviderName): Promise<LoginPayload | null> {
    showLoading('授权中…', true)
    try {
      return await providerLogin.authorise(provider)
    } catch (error) {
      toast(toUserErrorText(error, '授权失败，请重试'), { ms: longToastMs })
      return null
    } finally {
      hideLoading()
    }
  }

  // Three ends: bound, refused with a message, or in conflict. Only a conflict that the user
  // confirms leads on to a sign-in; declining leaves him on the page to choose another provider.
  async function finish(answer: BindAnswer, provider: ProviderName, payload: LoginPayload) {
    if (answer.ok) {
      toast('绑定成功', { icon: 'success' })
      leaveSoon()
    } else if (!answer.conflict) toast(answer.message, { ms: longToastMs })
    else if (await wantsOwner(answer.conflict, provider)) await loginExisting(provider, payload)
  }

  function wantsOwner({ uid, nickname }: BindConflict, provider: ProviderName): Promise<boolean> {
    // An empty nickname drops its brackets too, so only the ID is named.
    return queueModal({
      title: `这个${accountNames[provider]}已有账号`,
      content: `它已经是账号 ID ${uid}${nickname && `（${nickname}）`} 的登录方式，不能再绑到当前游客账号。可以直接登录那个账号（游客账号原样保留，以后仍可在这台设备上继续使用），或换一种方式绑定。`,
      confirmText: '登录那个账号',
      cancelText: '换一种方式',
      contentAlign: 'left',
    })
  }

  async function loginExisting(provider: ProviderName, used: LoginPayload) {
    // A code works only once, and the bind has taken it.
    const payload = used.code || provider === 'huawei' ? await authorise(provider) : used
    if (!payload) return
    showLoading('登录中…', true)
    // Success needs no message here: the controller is given the way to the home page, and only a
    // failure is handled below.
    const reply = await createLoginController({ toLobby: () => void relaunch(homeRoute) }).submitLogin(payload)
    hideLoading()
    if (!succeeded(reply)) toast(reply.message || '登录失败，请重试', { ms: longToastMs })
  }

  function leaveSoon() {
    // The page is checked when the time is up, so a user who has moved on within the 1.2 seconds
    // isn't sent back from somewhere else.
    setTimeout(() => isTopPage(page) && navigateBackOrHome(), leaveMs)
  }

  return proxyRefs({ channels, fromPay: page.query.from === 'pay', choose })
}
