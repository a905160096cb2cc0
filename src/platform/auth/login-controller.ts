import type { Clock } from '@/core/clock'
import { EventEmitter } from '@/core/event-emitter'
import { withLimit } from '@/core/late'
import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import type { ConnectionManager } from '@/network/connection/connection-manager'
import { errorText, netLog } from '@/network/connection/net-log'
import { getRuntimeConfig } from '@/network/connection/runtime-config'
import { toUserErrorText } from '@/network/user-error-text'
import { hasStoredLogin, isLoginKept } from '@/utils/session'
import type { AuthService, LoginFailure, LoginPayload, LoginResult, LoginSuccess } from './auth-service'
import { getDeviceId, getLegacyDeviceId } from './device-id'
import { makeScanKey, scanPayloads, type ScanAddress, type ScanLogin, type ScanPollHandle, type ScanProvider } from './scan-login'

const loginStepTimeoutMs = 200_000
/** Then he goes on: the login stands, and the connection comes by itself. */
const connectLimitMs = 10_000

export interface LoginNavigator {
  /** Leaves the view that asked for the login. */
  toLobby(): void
}

interface LoginControllerOptions {
  clock: Clock
  authService: Pick<AuthService, 'login' | 'sendMobileCode' | 'changeMobileAndLogin'>
  connection: Pick<ConnectionManager, 'ensureConnected' | 'reconnectAfterHttpLogin' | 'isEntered'>
  scanLogin: Pick<ScanLogin, 'scanAddress' | 'poll'>
  navigator: LoginNavigator
}

/** A page that the user opens to prove himself, and the key under which the app waits for him. */
export interface PreparedScan extends ScanAddress {
  provider: ScanProvider
  deviceId: string
}

interface LoginEvents {
  /** The number is verified, but no account has it. */
  needBind: { mobile: string }
  /** The account that should get the number has another one. */
  mobileConflict: { mobile: string; uid: string; message: string }
}

/** What a login view talks to: from the filled form to the entered session. */
export class LoginController {
  readonly events = new EventEmitter<LoginEvents>()
  private readonly options: LoginControllerOptions
  private scan: ScanPollHandle | null = null

  constructor(options: LoginControllerOptions) {
    this.options = options
  }

  async sendMobileCode(mobile: string): Promise<ResultRecord> {
    const number = mobile.trim()
    if (!isMobileNumber(number)) return failure('手机号格式不对')
    const sending = this.options.authService.sendMobileCode(number)
    return this.limited(sending, loginStepTimeoutMs, '短信发送超时，请检查网络后重试').catch((error: unknown) => failure(toUserErrorText(error, '短信发送失败')))
  }

  async submitLogin(payload: LoginPayload): Promise<LoginResult> {
    const { uniacid, mobid, system } = getRuntimeConfig()
    const legacy = payload.type === 'yk' ? getLegacyDeviceId() : ''
    const full = { uuid: getDeviceId(), uniacid, mobid, system, ...(legacy && { legacy_uuid: legacy }), ...payload }
    let reply: LoginResult
    try {
      reply = await this.limited(this.options.authService.login(full), loginStepTimeoutMs, '登录请求超时，请检查网络后重试')
    } catch (error) {
      return failure(toUserErrorText(error, '登录失败，请重试'))
    }
    if ('mobileBound' in reply) {
      this.events.emit('needBind', { mobile: reply.verifiedMobile })
      return reply
    }
    if ('mobileConflict' in reply) {
      this.events.emit('mobileConflict', { mobile: String(payload.mobile ?? ''), uid: reply.conflictUid, message: reply.message })
      return reply
    }
    return this.finish(reply)
  }

  /** A provider's login that also binds the verified number. */
  submitBindLogin(payload: LoginPayload, mobile: string): Promise<LoginResult> {
    return this.submitLogin({ ...payload, mobile })
  }

  /** After "mobileConflict": the account gets the new number in place of its old one. */
  async confirmChangeMobile(change: { mobile: string; uid: string }): Promise<LoginSuccess | LoginFailure> {
    try {
      return await this.finish(await this.limited(this.options.authService.changeMobileAndLogin(change), loginStepTimeoutMs, '换绑请求超时'))
    } catch (error) {
      return failure(toUserErrorText(error, '换绑失败'))
    }
  }

  /** null when the service isn't set up for it. Ends a scan that is running. */
  async prepareScan(provider: ScanProvider): Promise<PreparedScan | null> {
    this.cancelScanLogin()
    const deviceId = makeScanKey()
    const address = await this.options.scanLogin.scanAddress(provider, deviceId)
    return address && { ...address, provider, deviceId }
  }

  /** What the user who has the page open signs in with; null when the scan was cancelled. Rejects with a text for him. */
  async waitForScan({ provider, deviceId }: PreparedScan): Promise<LoginPayload | null> {
    const scan = this.options.scanLogin.poll(deviceId)
    this.scan = scan
    const result = await scan.result
    if (this.scan === scan) this.scan = null
    if (result.status === 'expired') throw new Error('二维码已过期')
    if (result.status === 'refused') throw new Error(result.message)
    return result.status === 'confirmed' ? scanPayloads[provider](result.userinfo) : null
  }

  /** The user has closed the page where he proves himself. */
  leaveScan(): void {
    this.scan?.leave()
  }

  cancelScanLogin(): void {
    this.scan?.cancel()
    this.scan = null
  }

  private async finish(reply: LoginSuccess | LoginFailure): Promise<LoginSuccess | LoginFailure> {
    if (!isSuccess(reply)) return reply
    const fault = await this.connect(reply)
    // A session that was refused for good has ended by now, and its user is on the way to the login page.
    if (fault && !hasStoredLogin()) return failure(fault)
    // Without the game server the login stands all the same: a code works only once.
    if (!isLoginKept()) toast('登录成功，但本机无法保存数据，下次打开需要重新登录', { ms: 3500 })
    else if (fault) toast('登录成功，正在连接服务器', { ms: 2500 })
    else toast('登录成功', { icon: 'success' })
    this.options.navigator.toLobby()
    return reply
  }

  /** Goes to the user's line and enters his session; answers what went wrong. */
  private async connect(reply: LoginSuccess): Promise<string> {
    const { connection } = this.options
    try {
      const connecting = connection.reconnectAfterHttpLogin(reply).then(() => connection.ensureConnected())
      await this.limited(connecting, connectLimitMs, '连接服务器超时，请检查网络后重试')
    } catch (error) {
      netLog('[login] connect', errorText(error))
      return toUserErrorText(error, '游戏服连接失败')
    }
    return connection.isEntered() ? '' : '长连接未就绪，请稍后重试'
  }

  private limited<T>(work: Promise<T>, ms: number, text: string): Promise<T> {
    return withLimit(work, ms, this.options.clock, () => new Error(text))
  }
}

function isMobileNumber(text: string): boolean {
  return /^\d{6,15}$/.test(text)
}

function isSuccess(reply: LoginSuccess | LoginFailure): reply is LoginSuccess {
  return succeeded(reply)
}

function failure(message: string): LoginFailure {
  return { errno: localFailureErrno, message, data: null }
}
