/*
 * Runs the login screen: which ways in are offered, whether the user has agreed, and each login
 * from the tap to the answer. A tap goes through `openEntry`, which keeps it back until
 * `acceptAgreement`; then it opens the mobile form, starts a scan or runs a login within `alone`.
 * What the ways yield is a payload for `submit`, which binds a waiting number if there is one. The
 * controller reports a number without an account, or one in conflict, by events that set
 * `bindMobile` and `conflict`.
 */
import { onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { Newest } from '@/core/late'
import { providerLabels, type ProviderName } from '@/core/protocol/providers'
import { succeeded } from '@/core/protocol/result'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { createLoginController, phoneHints, providerLogin, scanLogin } from '@/page-services'
import type { LoginPayload, LoginResult } from '@/platform/auth/auth-service'
import { getLegacyDeviceId } from '@/platform/auth/device-id'
import { isGuestUser } from '@/platform/auth/guest-account'
import { remindGuestToBind } from '@/platform/auth/guest-prompts'
import type { PreparedScan } from '@/platform/auth/login-controller'
import type { ScanProvider } from '@/platform/auth/scan-login'
import { queueModal } from '@/utils/modal-queue'
import { openWebShell } from '@/utils/web/web-shell'
import { guestAccount } from '@/wiring'
import type { FormAnswer, MobileForm } from './mobile-form'

/** The ways in; each asks for consent first. */
type LoginEntry = ProviderName | 'mobile' | 'scan' | 'guest' | 'legacy'

const longToastMs = 2500

export type Login = ReturnType<typeof useLogin>

/** Signs the user in, wherever he is asked to. `leave` runs when he is signed in and connected. */
export function useLogin(leave: () => void) {
  const controller = createLoginController({ toLobby: leave })
  const view = ref<'login' | 'mobile'>('login')
  /** Holds for this screen only. */
  const agreed = ref(false)
  /** Goes on when the user accepts the agreements. */
  const entryBeforeConsent = ref<LoginEntry | null>(null)
  const guestOffered = ref(false)
  const legacyOffered = ref(false)
  /** Until the service has answered, what most services offer. */
  const providers = shallowRef<readonly ProviderName[]>(['weixin', 'qq'])
  const scanProviders = shallowRef<readonly ScanProvider[]>(['weixin', 'qq'])
  /** A verified number without an account: the next login at a provider gets it. */
  const bindMobile = ref('')
  /** The account that should get the number has another one. */
  const conflict = shallowRef<{ mobile: string; uid: string; message: string } | null>(null)
  /** `code` is what another phone scans; `message` says why the user is back without a login. */
  const scan = shallowRef<{ provider: ScanProvider; message: string; code?: string } | null>(null)
  // Each start of a scan outdates the one before; what still waits for an older one checks this
  // before it touches `scan`.
  const newestScan = new Newest()
  let busy = false

  controller.events.on('needBind', ({ mobile }) => {
    view.value = 'login'
    bindMobile.value = mobile
  })
  controller.events.on('mobileConflict', (event) => {
    conflict.value = event
  })
  // A scan that still waits must not outlive the screen.
  onScopeDispose(closeScan)
  void providerLogin.available().then((names) => {
    providers.value = names
  })
  void scanLogin.fetchOauthWebConfig().then((result) => {
    // With an id for `wxAppid` alone, only weixin is left. Failures other than "missing" keep both
    // from the start, since they don't tell what is set up.
    if (result.ok) scanProviders.value = [...(result.cfg.wxAppid ? ['weixin' as const] : []), ...(result.cfg.qqAppid ? ['qq' as const] : [])]
    else if (result.reason === 'missing') scanProviders.value = []
  })

  function offerGuest() {
    // A guest is offered the older account; anybody else may be offered to go on as a guest.
    if (isGuestUser()) void guestAccount.offerLegacy((offered) => (legacyOffered.value = offered))
    else void guestAccount.offerContinue((offered) => (guestOffered.value = offered))
  }

  function openEntry(entry: LoginEntry) {
    if (!agreed.value) entryBeforeConsent.value = entry
    else if (entry === 'mobile') view.value = 'mobile'
    else if (entry === 'scan') void startScan(scanProviders.value[0] ?? 'weixin')
    else if (entry === 'guest') void alone(continueAsGuest)
    else if (entry === 'legacy') void alone(recoverLegacy)
    else void loginWith(entry)
  }

  function acceptAgreement() {
    const entry = entryBeforeConsent.value
    // Set before `openEntry` runs, which would otherwise put the same entry back to wait for
    // consent.
    agreed.value = true
    entryBeforeConsent.value = null
    if (entry) openEntry(entry)
  }

  /** One login at a time: whatever is tapped meanwhile does nothing. */
  async function alone(run: () => Promise<void>) {
    if (busy) return
    // Nothing is awaited between the check and this line, so two quick taps can't both get
    // through.
    busy = true
    try {
      await run()
    } finally {
      busy = false
    }
  }

  /** With a number that waits for an account the login binds it. */
  async function submit(payload: LoginPayload): Promise<LoginResult> {
    showLoading('登录中...', true)
    const mobile = bindMobile.value
    const reply = await (mobile ? controller.submitBindLogin(payload, mobile) : controller.submitLogin(payload))
    hideLoading()
    return reply
  }

  function tellFailure(reply: { errno: number; message: string }, text = '登录失败，请重试') {
    if (!succeeded(reply)) toast(reply.message || text, { ms: longToastMs })
  }

  function loginWith(provider: ProviderName) {
    return alone(async () => {
      showLoading('登录中...', true)
      let payload: LoginPayload
      try {
        // While a number waits to be bound, `signsIn` is false.
        payload = await providerLogin.authorise(provider, { signsIn: !bindMobile.value })
      } catch (error) {
        // `submit`, which hides the loading sign otherwise, is never reached on this path.
        hideLoading()
        const text = toUserErrorText(error, `${providerLabels[provider]}登录失败`)
        // Longer texts stay longer: 17 characters get 3500 ms, 16 get 1500.
        return toast(text, { ms: text.length > 16 ? 3500 : 1500 })
      }
      const reply = await submit(payload)
      tellFailure(reply)
      // Not awaited, so that the prompt doesn't keep `busy` set and block the next login.
      void phoneHints.promptAfterProviderLogin(provider, reply)
    })
  }

  async function scanOnPage(prepared: PreparedScan, isNewest: () => boolean) {
    const shell = await openWebShell(`${providerLabels[prepared.provider]}扫码登录`, prepared.url)
    // Another scan was started, or this one closed, while the page was opening: the page goes away
    // again and there is no payload.
    if (!isNewest()) {
      void shell.close()
      return null
    }
    // Closing the page gives up the wait, but a page of an outdated scan must not end the newer
    // one.
    void shell.closed.then(() => isNewest() && controller.leaveScan())
    return controller.waitForScan(prepared).finally(() => shell.close())
  }

  function showCode(prepared: PreparedScan) {
    scan.value = { provider: prepared.provider, message: '', code: prepared.url }
    return controller.waitForScan(prepared)
  }

  // Prepares a scan, waits for it and signs in with what it yields. After each wait it stops if it
  // is no longer the newest: when the user switches from weixin to qq during the preparation, the
  // weixin run returns without a trace.
  async function startScan(provider: ScanProvider) {
    const isNewest = newestScan.begin()
    scan.value = { provider, message: '' }
    const prepared = await controller.prepareScan(provider)
    if (!isNewest()) return
    if (!prepared) {
      toast(provider === 'qq' ? 'QQ 登录暂不可用，请用其他方式登录' : '微信扫码暂不可用，请用其他方式登录', { ms: longToastMs })
      return closeScan()
    }
    try {
      const payload = await (prepared.showsCode ? scanOnPage(prepared, isNewest) : showCode(prepared))
      if (!isNewest()) return
      // No payload means that the code ran out: `scan` stays, with the message, so that
      // `refreshScan` still knows the provider.
      scan.value = payload ? null : { provider, message: '二维码已失效' }
      if (payload) await alone(async () => tellFailure(await submit(payload)))
    } catch (error) {
      if (isNewest()) scan.value = { provider, message: toUserErrorText(error, '扫码失败') }
    }
  }

  function switchScan() {
    // Does nothing unless a scan is open, as that is where the current provider is kept.
    if (scan.value) void startScan(scan.value.provider === 'qq' ? 'weixin' : 'qq')
  }

  function refreshScan() {
    if (scan.value) void startScan(scan.value.provider)
  }

  function closeScan() {
    // Makes a `startScan` that still waits end quietly, instead of filling `scan` again after it
    // was cleared below.
    newestScan.cancel()
    controller.cancelScanLogin()
    scan.value = null
  }

  async function changeMobile() {
    const change = conflict.value
    // Cleared before the request, so a second call finds nothing to confirm.
    conflict.value = null
    if (!change) return
    await alone(async () => {
      showLoading('登录中...', true)
      const reply = await controller.confirmChangeMobile(change)
      hideLoading()
      tellFailure(reply)
    })
  }

  async function continueAsGuest() {
    const reply = await submit({ type: 'yk' })
    tellFailure(reply)
    // The mere presence of the field withdraws the offer, whatever its value.
    if ('guestClosed' in reply) guestOffered.value = false
  }

  async function recoverLegacy() {
    // The question is asked within `alone`, so no other login can start through it until the user
    // has answered.
    const wanted = await queueModal({
      title: '切回老版游客账号',
      content: '检测到这台设备上有旧版 App 的游客账号。切回后当前账号仍会保留，可随时再切换回来。',
      confirmText: '切回',
      contentAlign: 'justify',
    })
    if (!wanted) return
    // The same kind of login as for any guest, but with the old device id naming the account.
    const reply = await submit({ type: 'yk', uuid: getLegacyDeviceId() })
    tellFailure(reply, '切回失败，请重试')
    // Only after the switch has worked, and only if the account is a guest's, is the user reminded
    // to bind it.
    if (succeeded(reply) && isGuestUser()) void remindGuestToBind()
  }

  // The outcome goes back to the form as an answer instead of a toast, as it does in `submitCode`.
  async function sendCode(mobile: string): Promise<FormAnswer> {
    const reply = await controller.sendMobileCode(mobile)
    return { ok: succeeded(reply), message: reply.message }
  }

  async function submitCode({ mobile, code }: MobileForm): Promise<FormAnswer> {
    const reply = await submit({ type: 'mobile', mobile, verify_code: code })
    return { ok: succeeded(reply), message: reply.message }
  }

  return proxyRefs({
    view, agreed, entryBeforeConsent, guestOffered, legacyOffered, providers, scanProviders, bindMobile, conflict, scan,
    offerGuest, openEntry, acceptAgreement, loginWith, startScan, switchScan, refreshScan, closeScan, changeMobile, sendCode, submitCode,
  })
}
