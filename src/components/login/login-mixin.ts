/*
 * Holds the state of a sign-in screen and takes the user in by mobile code or as a guest. An entry
 * picked before consent is kept and replayed once the agreements are accepted. Both ways end in
 * `submitLogin`, which lets one request run at a time. `prepareLogin` has to come first, since
 * without a controller no code is sent and no sign-in starts.
 */
import { markRaw } from 'vue'
import { succeeded } from '@/core/protocol/result'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { pageMixin } from '@/kit/pages'
import { isGuestUser } from '@/platform/auth/guest-account'
import type { LoginPayload, LoginResult } from '@/platform/auth/auth-service'
import type { LoginController } from '@/platform/auth/login-controller'
import { createLoginController, offerGuestAccount } from '@/wiring'
import type { FormAnswer, MobileForm } from './mobile-form'

/** The ways in that the service offers; each may ask for consent first. */
type LoginEntry = 'mobile' | 'guest'

/** Signs the user in, on the login page and in the login sheet. */
export interface LoginFlow {
  controller: LoginController | null
  loginView: 'login' | 'mobile'
  /** Holds for this screen only. */
  agreed: boolean
  /** Goes on when the user accepts the agreements. */
  entryBeforeConsent: LoginEntry | null
  guestOffered: boolean
  signingIn: boolean
  /** `leave` runs when the user is signed in and connected. */
  prepareLogin(leave: () => void): void
  offerGuest(): void
  openEntry(entry: LoginEntry): void
  acceptAgreement(): void
  sendCode(mobile: string): Promise<FormAnswer>
  submitCode(form: MobileForm): Promise<FormAnswer>
  continueAsGuest(): Promise<void>
  submitLogin(payload: LoginPayload): Promise<LoginResult | null>
}

export const loginMixin = pageMixin<LoginFlow, LoginFlow>({
  data: () => ({
    controller: null,
    loginView: 'login',
    agreed: false,
    entryBeforeConsent: null,
    guestOffered: false,
    signingIn: false,
  }),
  methods: {
    prepareLogin(leave) {
      // `markRaw` keeps Vue from wrapping the controller in a reactive proxy when it is stored in
      // the component's data.
      this.controller = markRaw(createLoginController({ toLobby: leave }))
      this.controller.events.on('needBind', () => toast('该手机号还没有账号，请换其他方式登录', { ms: 2500 }))
    },
    offerGuest() {
      if (isGuestUser()) return
      void offerGuestAccount((offered) => {
        this.guestOffered = offered
      })
    },
    openEntry(entry) {
      if (!this.agreed) this.entryBeforeConsent = entry
      else if (entry === 'mobile') this.loginView = 'mobile'
      else void this.continueAsGuest()
    },
    acceptAgreement() {
      // Read before it is cleared below; `agreed` must also be true before `openEntry` runs, or
      // the entry would just be stored again.
      const entry = this.entryBeforeConsent
      this.agreed = true
      this.entryBeforeConsent = null
      if (entry) this.openEntry(entry)
    },
    async sendCode(mobile) {
      const reply = await this.controller?.sendMobileCode(mobile)
      // Without a controller the reply is undefined, so the form gets `ok: false` and an empty
      // message.
      return { ok: reply?.errno === 0, message: reply?.message ?? '' }
    },
    async submitCode({ mobile, code }) {
      const reply = await this.submitLogin({ type: 'mobile', mobile, verify_code: code })
      return { ok: reply?.errno === 0, message: reply?.message ?? '' }
    },
    async continueAsGuest() {
      const reply = await this.submitLogin({ type: 'yk' })
      // A null reply means that no request was made, so there is nothing to tell the user.
      if (!reply || succeeded(reply)) return
      toast(reply.message, { ms: 2500 })
      if ('guestClosed' in reply) this.guestOffered = false
    },
    async submitLogin(payload) {
      // The flag is set before the first await, so a second tap during a request gets null.
      if (this.signingIn || !this.controller) return null
      this.signingIn = true
      showLoading('登录中...', true)
      const reply = await this.controller.submitLogin(payload)
      hideLoading()
      this.signingIn = false
      return reply
    },
  },
})
