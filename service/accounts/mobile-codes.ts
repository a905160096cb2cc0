import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { randomToken } from '../core/random'
import { refuse } from '../core/refusal'
import type { Table } from '../core/store'
import type { Ticket } from './ticket'

interface CodeTicket extends Ticket {
  code: string
}

const validFor = 300
const mostTries = 5
const restAfterCode = 60
const mostADay = 10
const digits = 4

/** The codes that prove whose a mobile number is. */
export class MobileCodes {
  private readonly core: Core
  private readonly tickets: Table<CodeTicket>

  constructor(core: Core) {
    this.core = core
    this.tickets = core.store.table('ticket')
  }

  send(mobile: string): void {
    const { clock, random, store } = this.core
    if (!this.canDeliver()) throw refuse('短信服务暂不可用，请换其他方式登录')
    const now = seconds(clock)
    const rest = (this.newest(mobile)?.expires_at ?? 0) - validFor + restAfterCode - now
    if (rest > 0) throw refuse(`验证码已发送，请 ${rest} 秒后再重新获取`)
    if (this.countSince(mobile, dayStart(now)) >= mostADay) throw refuse(`该号码今天已获取 ${mostADay} 次验证码，请明天再试`)

    const code = String(Buffer.from(random(4)).readUInt32BE() % 10 ** digits).padStart(digits, '0')
    store.write("delete from ticket where kind = 'sms' and expires_at < ?", dayStart(now))
    this.tickets.put({ id: randomToken(random), kind: 'sms', key: mobile, expires_at: now + validFor, tries: 0, code })
    console.log(`短信 ${mobile}：登录验证码 ${code}，5 分钟内有效。`)
  }

  /** Takes the code, which works once; else answers what is wrong with it. A wrong one costs a try. */
  check(mobile: string, code: string): string | null {
    const ticket = this.newest(mobile)
    if (!ticket) return '请先获取验证码'
    if (ticket.expires_at < seconds(this.core.clock)) return '验证码已过期，请重新获取'
    if (ticket.tries >= mostTries) return '验证码已失效，请重新获取'
    const right = ticket.code === code
    const tries = right ? mostTries : ticket.tries + 1
    this.tickets.put({ ...ticket, tries })
    if (right) return null
    const left = mostTries - tries
    return left > 0 ? `验证码不正确，还可以试 ${left} 次` : `验证码已输错 ${mostTries} 次，请重新获取`
  }

  /** The last code that was sent, for end-to-end checks. */
  last(mobile: string): string {
    return this.newest(mobile)?.code ?? ''
  }

  private newest(mobile: string): CodeTicket | undefined {
    return this.tickets.find({ kind: 'sms', key: mobile }, { order: 'expires_at desc', limit: 1 })[0]
  }

  private countSince(mobile: string, start: number): number {
    const all = this.tickets.find({ kind: 'sms', key: mobile }, { order: 'expires_at desc', limit: mostADay })
    return all.filter((ticket) => ticket.expires_at - validFor >= start).length
  }

  /** The terminal stands in for the phone, which is safe only where the user himself runs the service. */
  private canDeliver(): boolean {
    const { dev, host } = this.core.settings
    return dev || ['127.0.0.1', '::1', 'localhost'].includes(host)
  }
}
