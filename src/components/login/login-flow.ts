import { proxyRefs, ref } from 'vue'
import { succeeded } from '@/core/protocol/result'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import type { LoginPayload, LoginResult } from '@/platform/auth/auth-service'
import { isGuestUser } from '@/platform/auth/guest-account'
import { createLoginController, guestAccount } from '@/wiring'
import type { FormAnswer, MobileForm } from './mobile-form'

/** The ways in that the service offers; each may ask for consent first. */
type LoginEntry = 'mobile' | 'guest'

/** Signs the user in, on the login page and in the login sheet. `leave` runs when he is signed in and connected. */
export function useLogin(leave: () => void) {
  const view = ref<'login' | 'mobile'>('login')
  /** Holds for this screen only. */
  const agreed = ref(false)
  /** Goes on when the user accepts the agreements. */
  const entryBeforeConsent = ref<LoginEntry | null>(null)
  const guestOffered = ref(false)
  let signingIn = false

  const controller = createLoginController({ toLobby: leave })
  controller.events.on('needBind', () => toast('该手机号还没有账号，请换其他方式登录', { ms: 2500 }))

  function offerGuest(): void {
    if (isGuestUser()) return
    void guestAccount.offerContinue((offered) => {
      guestOffered.value = offered
    })
  }

  function openEntry(entry: LoginEntry): void {
    if (!agreed.value) entryBeforeConsent.value = entry
    else if (entry === 'mobile') view.value = 'mobile'
    else void continueAsGuest()
  }

  function acceptAgreement(): void {
    const entry = entryBeforeConsent.value
    agreed.value = true
    entryBeforeConsent.value = null
    if (entry) openEntry(entry)
  }

  async function sendCode(mobile: string): Promise<FormAnswer> {
    const { errno, message } = await controller.sendMobileCode(mobile)
    return { ok: errno === 0, message }
  }

  async function submitCode({ mobile, code }: MobileForm): Promise<FormAnswer> {
    const reply = await submitLogin({ type: 'mobile', mobile, verify_code: code })
    return { ok: reply?.errno === 0, message: reply?.message ?? '' }
  }

  async function continueAsGuest(): Promise<void> {
    const reply = await submitLogin({ type: 'yk' })
    if (!reply || succeeded(reply)) return
    toast(reply.message, { ms: 2500 })
    if ('guestClosed' in reply) guestOffered.value = false
  }

  /** Null while another one is on its way. */
  async function submitLogin(payload: LoginPayload): Promise<LoginResult | null> {
    if (signingIn) return null
    signingIn = true
    showLoading('登录中...', true)
    const reply = await controller.submitLogin(payload)
    hideLoading()
    signingIn = false
    return reply
  }

  return proxyRefs({ view, agreed, entryBeforeConsent, guestOffered, offerGuest, openEntry, acceptAgreement, sendCode, submitCode })
}
