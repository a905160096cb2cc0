import type { Clock } from '@/core/clock'
import { pushKick } from '@/core/protocol/routes'
import type { SocketClient } from '@/network/connection/socket-client'
import { clearLocalSession, hasStoredLogin, isStoredLoginValid, readStoredUserinfo } from '@/utils/session'

export const loginPageRoute = 'pages/login/index'

const toastMs = 2000
const leaveAfterMs = 300
const relaunchRestMs = 2000

interface SessionExpiryOptions {
  clock: Clock
  toast(text: string, options: { ms: number }): void
  relaunch(url: string): Promise<void>
  /** Drops the connection of the session that ended. */
  onLocalLogout(): void
  /** Asks a visitor to log in where he is; without it he goes to the login page. */
  onGuestNeedsLogin?(): void
}

/** A session that is over ends once: signed out here, one text, and the login page. */
export class SessionExpiry {
  private readonly options: SessionExpiryOptions
  /** Done when the login page stands. */
  private leaving: Promise<void> | null = null
  private relaunchedAt = -Infinity

  constructor(options: SessionExpiryOptions) {
    this.options = options
  }

  isExpiring(): boolean {
    return this.leaving !== null
  }

  /** What is asked for meanwhile fails only then: the page below would tell of a broken network. */
  async refuse(): Promise<void> {
    if (!this.leaving) return
    await this.leaving
    throw new Error('session redirect pending, retry after login')
  }

  endExpiredSession(text = '登录已过期'): void {
    if (this.leaving) return
    // Until the login page stands, nothing else asks for a login.
    this.leaving = new Promise((resolve) => {
      this.options.clock.after(leaveAfterMs, () => resolve(this.relaunchToLogin()))
    })
    void this.leaving.then(() => {
      this.leaving = null
    })
    clearLocalSession()
    this.options.onLocalLogout()
    this.options.toast(text, { ms: toastMs })
  }

  /** Whether the stored session, if there is one, can still be used. */
  checkSessionOrRedirect(): boolean {
    if (!hasStoredLogin() || isStoredLoginValid(readStoredUserinfo(), this.options.clock.now())) return true
    this.endExpiredSession('登录已过期，请重新登录')
    return false
  }

  /** The server refuses requests for want of a session, and none can be entered. */
  endLostSession(): void {
    if (this.leaving) return
    if (hasStoredLogin()) this.endExpiredSession('会话已失效，请重新登录')
    else if (this.options.onGuestNeedsLogin) this.options.onGuestNeedsLogin()
    else this.endExpiredSession('请先登录')
  }

  /** The account signed in elsewhere. */
  watchKicks(client: Pick<SocketClient, 'on'>): void {
    client.on(pushKick, () => this.endExpiredSession('账号在其他地方登录'))
  }

  async relaunchToLogin(): Promise<void> {
    const now = this.options.clock.now()
    if (now - this.relaunchedAt < relaunchRestMs) return
    this.relaunchedAt = now
    // The kit reports a page that can't be opened; there is none to fall back to.
    await this.options.relaunch(`/${loginPageRoute}`).catch(() => {})
  }
}
