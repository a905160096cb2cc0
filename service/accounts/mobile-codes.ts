import { mobileCode } from '@/core/protocol/mobile-code'
import { dayStart, seconds } from '../core/clock'
import { refuse } from '../core/refusal'
import { Tickets, type Ticket } from './ticket'

const validFor = 300
const mostADay = 10

/** The codes that prove whose a mobile number is. */
export class MobileCodes extends Tickets {
  protected readonly kind = 'sms'

  send(mobile: string): void {
    const { clock, random } = this.core
    if (!this.canDeliver()) throw refuse('短信服务暂不可用，请换其他方式登录')
    const now = seconds(clock)
    const last = this.newest(mobile)
    const rest = last && last.tries < mobileCode.tries ? last.expires_at - validFor + mobileCode.rest - now : 0
    if (rest > 0) throw refuse(`验证码已发送，请 ${rest} 秒后再重新获取`)
    if (this.countSince(mobile, dayStart(now)) >= mostADay) throw refuse(`该号码今天已获取 ${mostADay} 次验证码，请明天再试`)

    const code = String(Buffer.from(random(4)).readUInt32BE() % 10 ** mobileCode.digits).padStart(mobileCode.digits, '0')
    this.add(mobile, { expires_at: now + validFor, code }, dayStart(now))
    console.log(`短信 ${mobile}：登录验证码 ${code}，5 分钟内有效。`)
  }

  /** Takes the code, which works once; else answers what is wrong with it. A wrong one costs a try. */
  check(mobile: string, code: string): string | null {
    const ticket = this.newest(mobile)
    if (!ticket) return '请先获取验证码'
    if (ticket.expires_at < seconds(this.core.clock)) return '验证码已过期，请重新获取'
    if (ticket.tries >= mobileCode.tries) return '验证码已失效，请重新获取'
    const right = ticket.code === code
    const tries = right ? mobileCode.tries : ticket.tries + 1
    this.tickets.put({ ...ticket, tries })
    if (right) return null
    const left = mobileCode.tries - tries
    return left > 0 ? `验证码不正确，还可以试 ${left} 次` : `验证码已输错 ${mobileCode.tries} 次，请重新获取`
  }

  /** The last code that was sent, for end-to-end checks. */
  last(mobile: string): string {
    return this.newest(mobile)?.code ?? ''
  }

  private newest(mobile: string): Ticket | undefined {
    return this.tickets.find({ kind: this.kind, key: mobile }, { order: 'expires_at desc', limit: 1 })[0]
  }

  private countSince(mobile: string, start: number): number {
    const all = this.tickets.find({ kind: this.kind, key: mobile }, { order: 'expires_at desc', limit: mostADay })
    return all.filter((ticket) => ticket.expires_at - validFor >= start).length
  }

  /** The terminal stands in for the phone, which is safe only where the user himself runs the service. */
  private canDeliver(): boolean {
    const { dev, host } = this.core.settings
    return dev || ['127.0.0.1', '::1', 'localhost'].includes(host)
  }
}
