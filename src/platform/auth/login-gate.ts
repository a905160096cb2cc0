import type { Clock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { getPages, goBack, openPage, relaunch, replacePage, type Page } from '@/kit/pages'
import { getTopPage, navigateBackOrHome } from '@/utils/navigation'
import { homeRoute } from '@/utils/product'
import { hasStoredLogin } from '@/utils/session'
import { loginSheetState, openLoginSheet } from './login-sheet'
import { loginPageRoute } from './session-expiry'

const burstMs = 1500
const retryMs = 50
const retries = 6
const quietMs = 3000
const loginRequiredPattern = /没有用户信息|请先登录|当前未登录|未登录|用户信息错误|请登录后/

export interface LoginGateRequest {
  /** Shown with the login page; "请先登录" unless given, none for "". */
  toast?: string
  /** What the user wanted to do: runs once, after the login. */
  resume?(): void
  /** Runs when he doesn't log in. */
  onCancel?(): void
  /** What asked: an action of the user, a page that needs a login, or a request that lost its session. */
  src?: 'action' | 'page' | 'guard'
}

interface Gate extends LoginGateRequest {
  origin: Page | null
  at: number
  src: NonNullable<LoginGateRequest['src']>
}

interface LoginGateOptions {
  clock: Clock
  /** Sends a usage event. */
  track(name: 'login_gate_open' | 'login_gate_close', fields: Record<string, string>): void
  /** An ended session is on its way to the login page. */
  isRedirectPending(): boolean
  relaunchToLogin(): void
}

/** Asks a visitor to log in without losing his place: in the sheet of the page on top, else on the login page. */
export class LoginGate {
  private readonly options: LoginGateOptions
  /** Still looking for its sheet, or waiting for the login page. */
  private pending: Gate | null = null
  private refused: { origin: Page | null; until: number } | null = null
  private returnedAt = -Infinity
  private openedAt = -Infinity

  constructor(options: LoginGateOptions) {
    this.options = options
  }

  /** True with a login. Else the caller stops, and `resume` goes on after the login. */
  requireLogin(request: LoginGateRequest = {}): boolean {
    if (hasStoredLogin()) return true
    this.open(request)
    return false
  }

  /** For a page that shows nothing without a login: a cancel leaves it. */
  requireLoginOnPage(resume: () => void, text?: string): boolean {
    return this.requireLogin({ toast: text, resume, onCancel: () => void navigateBackOrHome(), src: 'page' })
  }

  open(request: LoginGateRequest): void {
    const origin = getTopPage()
    const at = this.options.clock.now()
    if (this.options.isRedirectPending() || origin?.route === loginPageRoute || (loginSheetState.open && loginSheetState.page === origin)) return
    if (this.refused?.origin === origin && at < this.refused.until) return
    if (this.pending?.origin === origin && at - this.pending.at < burstMs) return
    const gate = { ...request, origin, at, src: request.src ?? 'action' }
    this.pending = gate
    this.openedAt = at
    this.trySheet(gate, retries)
  }

  /** The page may be just about to get its sheet. */
  private trySheet(gate: Gate, left: number): void {
    if (this.pending !== gate) return
    const opened = getTopPage() === gate.origin && openLoginSheet({
      onSuccess: () => {
        this.trackClose(gate, 'sheet', 'success')
        gate.resume?.()
      },
      onCancel: () => {
        this.trackClose(gate, 'sheet', 'cancel')
        gate.onCancel?.()
      },
    })
    if (opened) {
      this.pending = null
      this.trackOpen(gate, 'sheet')
    } else if (left > 0) this.options.clock.after(retryMs, () => this.trySheet(gate, left - 1))
    else if (getTopPage() === gate.origin) this.openLoginPage(gate)
    else this.pending = null
  }

  private openLoginPage(gate: Gate): void {
    toast(gate.toast ?? '请先登录')
    this.trackOpen(gate, 'nav')
    openPage(`/${loginPageRoute}`).catch(() => {
      this.pending = null
      this.options.relaunchToLogin()
    })
  }

  /** Leaves the login page after a login: back to the page that asked for it, else home. */
  returnAfterLogin(): void {
    const now = this.options.clock.now()
    if (now - this.returnedAt < burstMs) return
    const pages = getPages()
    const at = pages.map((page) => page.route).lastIndexOf(loginPageRoute)
    if (pages.length > 0 && at < 0) return
    this.returnedAt = now
    const gate = this.pending
    this.pending = null
    if (!gate || at < 1 || pages[at - 1] !== gate.origin) return void relaunch(homeRoute)
    this.trackClose(gate, 'nav', 'success')
    goBack(pages.length - at).catch(() => relaunch(homeRoute))
    this.runOnPage(gate.origin, gate.resume)
  }

  /** The login page closes without a login. */
  abandonPending(): void {
    const gate = this.pending
    if (!gate) return
    this.pending = null
    this.trackClose(gate, 'nav', 'cancel')
    if (!gate.onCancel) return
    this.refused = { origin: gate.origin, until: this.options.clock.now() + burstMs }
    this.runOnPage(gate.origin, gate.onCancel)
  }

  /** Many calls of a page may fail for want of a login: one question is enough. */
  swallowsToast(text: string): boolean {
    if (!loginRequiredPattern.test(text) || hasStoredLogin()) return false
    return loginSheetState.open || this.options.clock.now() - this.openedAt < quietMs
  }

  private runOnPage(page: Page | null, action: (() => void) | undefined, left = 30): void {
    if (!action) return
    if (getTopPage() === page) this.options.clock.after(150, action)
    else if (left > 0) this.options.clock.after(100, () => this.runOnPage(page, action, left - 1))
  }

  private trackOpen({ origin, src }: Gate, path: 'sheet' | 'nav'): void {
    this.options.track('login_gate_open', { route: origin?.route ?? '', src, path })
  }

  private trackClose({ origin, src }: Gate, path: 'sheet' | 'nav', result: 'success' | 'cancel'): void {
    this.options.track('login_gate_close', { route: origin?.route ?? '', src, path, result })
  }
}

/** Loads the page on top anew; a tab page, which can't be replaced, stays. */
export function reloadCurrentPage(): void {
  const page = getTopPage()
  if (page) replacePage(page.url).catch(() => {})
}
