import { mobileCode } from '@/core/protocol/mobile-code'
import { Tickets, type Ticket } from '../common/ticket'
import { isPrivate } from '../core/addresses'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { Pace } from '../core/pace'
import { refuse } from '../core/refusal'
import { Tally } from '../core/tally'

const validFor = 300
const day = 86_400_000

// What one asker may do, and all together: a stranger can't use up the codes and the tries of a number's owner.
const mostADay = { one: 10, all: 30 }
const mostTries = { one: mobileCode.tries, all: 10 }
/** Wrong codes of one asker, whatever the numbers; those before a right one don't count. */
const mostWrongADay = 30

/** What the owner of a number is to its asker. Of a neighbour the account was lately in use at the same address. */
export type Standing = 'neighbour' | 'member' | 'stranger'

/** Codes that one asker may have sent and not entered: whoever sends them without end leaves room for people with an account, and neighbours need none. */
const places = { member: { every: 36_000, atOnce: 300 }, stranger: { every: 36_000, atOnce: 100 } }

interface Sent {
  code: string
  /** Who had asked for it. */
  asker: string
  /** The attempt that it was right for. */
  taken?: string
}

/** The codes that prove whose a mobile number is. */
export class MobileCodes extends Tickets<Sent> {
  protected readonly kind = 'sms'
  private readonly wrong: Tally
  private readonly places: Readonly<Record<keyof typeof places, Pace>>

  constructor(core: Core) {
    super(core)
    this.wrong = new Tally(core.clock, day)
    this.places = { member: new Pace(core.clock, places.member), stranger: new Pace(core.clock, places.stranger) }
  }

  send(mobile: string, asker: string, owner: Standing): void {
    const { clock, random, settings } = this.core
    // The terminal stands in for the phone.
    if (!isPrivate(settings)) throw refuse('短信服务暂不可用，请换其他方式登录')
    const now = seconds(clock)
    const last = this.newest(mobile)
    const rest = last && !this.isSpent(last, asker) ? last.expires_at - validFor + mobileCode.rest - now : 0
    // Once the calendar was set back it would be more.
    if (rest > 0 && rest <= mobileCode.rest) {
      // Whoever hasn't heard that his code was sent goes on with it.
      if (last?.asker === asker) return
      throw refuse(`验证码已发送，请 ${rest} 秒后再重新获取`)
    }
    const today = this.sentSince(mobile, dayStart(now))
    const own = today.filter((ticket) => ticket.asker === asker)
    const full = own.length >= mostADay.one ? own : today.length >= mostADay.all ? today : null
    if (full) throw refuse(`该号码今天已获取 ${full.length} 次验证码，请明天再试`)
    if (owner !== 'neighbour' && !this.places[owner].take(asker)) throw refuse('当前网络获取验证码过多，请稍后再试或换其他方式登录')

    const code = String(Buffer.from(random(4)).readUInt32BE() % 10 ** mobileCode.digits).padStart(mobileCode.digits, '0')
    this.add(mobile, { expires_at: now + validFor, code, asker }, dayStart(now))
    console.log(`短信 ${mobile}：登录验证码 ${code}，5 分钟内有效。`)
  }

  /** Takes the code, which works for one attempt; else answers what is wrong with it. A wrong one costs a try. */
  check(mobile: string, { code, attempt }: { code: string; attempt: string }, asker: string, owner: Standing): string | null {
    const ticket = this.newest(mobile)
    if (!ticket) return '请先获取验证码'
    if (ticket.expires_at < seconds(this.core.clock)) return '验证码已过期，请重新获取'
    if (attempt && ticket.taken === attempt && ticket.code === code) return null
    if (this.isSpent(ticket, asker)) return '验证码已失效，请重新获取'
    if (owner !== 'neighbour' && this.wrong.of(asker) >= mostWrongADay) return '今天输错验证码太多次，请明天再试或换其他方式登录'
    const right = ticket.code === code
    this.tickets.put({ ...ticket, ...(right ? { tries: mostTries.all, taken: attempt } : { tries: ticket.tries + 1 }) })
    if (right) {
      if (owner === 'neighbour') return null
      this.places[owner].giveBack(ticket.asker)
      this.wrong.add(asker, -this.wrong.of(triesOf(ticket, asker)))
      return null
    }
    if (owner !== 'neighbour') this.wrong.add(asker)
    this.wrong.add(triesOf(ticket, asker))
    const left = mostTries.one - this.wrong.of(triesOf(ticket, asker))
    return left > 0 ? `验证码不正确，还可以试 ${left} 次` : `验证码已输错 ${mostTries.one} 次，请重新获取`
  }

  /** The last code that was sent, for end-to-end checks. */
  last(mobile: string): string {
    return this.newest(mobile)?.code ?? ''
  }

  private newest(mobile: string): (Ticket & Sent) | undefined {
    return this.tickets.find({ kind: this.kind, key: mobile }, { order: 'expires_at desc', limit: 1 })[0]
  }

  private sentSince(mobile: string, start: number): (Ticket & Sent)[] {
    const all = this.tickets.find({ kind: this.kind, key: mobile }, { order: 'expires_at desc', limit: mostADay.all })
    return all.filter((ticket) => ticket.expires_at - validFor >= start)
  }

  /** For this asker: then he may have a new one at once. */
  private isSpent(ticket: Ticket, asker: string): boolean {
    return ticket.tries >= mostTries.all || this.wrong.of(triesOf(ticket, asker)) >= mostTries.one
  }
}

function triesOf({ id }: Ticket, asker: string): string {
  return `${id} ${asker}`
}
