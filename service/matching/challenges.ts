/*
 * Carries a challenge from one person to another and seats both when it is accepted. send checks
 * whether the challenge may be made, notes it in the open map, pushes the card and sets an alarm.
 * After that answer, lapse or the challenger's going offline ends it, each through close, which
 * removes the entry and its alarm together. The map holds at most one challenge per challenged
 * person, and send keeps it to one per challenger.
 */
import { errnoInviteState } from '@/core/protocol/errno'
import { words } from '@/core/protocol/words'
import type { Accounts } from '../accounts/accounts'
import { Alarms } from '../core/alarms'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import { SharedTally } from '../core/shared-tally'
import { Tally } from '../core/tally'
import type { Blacklist } from '../members/blacklist'
import type { Follows } from '../members/follows'
import type { Bots } from '../rooms/bots'
import { ratedRule } from '../rooms/time-rule'
import type { Visits } from '../rooms/visits'
import type { Pairing } from './pairing'

interface Parts {
  accounts: Accounts
  blacklist: Blacklist
  bots: Bots
  follows: Follows
  pairing: Pairing
  visits: Visits
}

/** The card stands for 4.5 s; its answer may be on the way. */
const lapse = 5500
const botAnswers = 1500
const hour = 3_600_000
/** To somebody who doesn't follow the challenger, until he agrees: from one person, and from all who share an address. */
const mostAnHour = { one: 10, address: { older: 60, all: 300 } }

/** Challenges from one person to another, on any page. */
export class Challenges {
  private readonly core: Core
  private readonly parts: Parts
  private readonly alarms: Alarms
  /** Who has challenged whom, by the challenged. */
  private readonly open = new Map<number, number>()
  private readonly lately: Tally
  private readonly strangers: SharedTally

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    this.lately = new Tally(core.clock, hour)
    this.strangers = new SharedTally(core.clock, hour)
    // The map is keyed by the challenged, so the challenger has to be looked for among the values.
    // A challenge whose target goes offline stays until it lapses.
    core.connections.onPresence((uid, online) => {
      if (!online) for (const [target, from] of this.open) if (from === uid) this.close(target)
    })
  }

  send(uid: number, target: number, asker = ''): void {
    const { accounts, blacklist, bots, follows, visits } = this.parts
    const other = accounts.get(target)
    if (target === uid) throw refuse('不能向自己发起约战')
    if ([...this.open.values()].includes(uid)) throw refuse(`您已在${words.challengeRunning}`, errnoInviteState)
    if (visits.isPlaying(uid)) throw refuse('您有未结束的对局，请先处理')
    if (blacklist.has(target, uid)) throw refuse('对方暂不接受您的约战')
    const isBot = bots.levelOf(target) !== undefined
    // Somebody with yinshen set gets the challenger the same refusal as somebody offline, so the
    // answer doesn't give him away.
    const isThere = isBot || (this.core.connections.isOnline(target) && !accounts.settings(other).yinshen)
    if (!isThere) throw refuse('对方不在线')
    if (visits.isPlaying(target)) throw refuse('对方正在对局中')
    if (this.open.has(target)) throw refuse('对方正忙，请稍后再试')
    // Comes last because it uses up the hour's allowance: a challenge refused for another reason
    // doesn't count. Bots and followers of the challenger are exempt.
    if (!isBot && !follows.has(target, uid)) this.checkPace(uid, target, asker)

    this.open.set(target, uid)
    const { nickname, avatar } = accounts.get(uid)
    this.core.connections.push(target, 'onMsg_invitePlay', { uid, nickname, avatar })
    // A bot agrees after 1.5 s through the same answer method as a person; a person's challenge
    // lapses after 5.5 s.
    const [wait, then] = isBot ? [botAnswers, () => this.answer(target, uid, true)] : [lapse, () => this.lapse(target)]
    this.alarms.set(`challenge ${target}`, this.core.clock.now() + wait, then)
  }

  answer(uid: number, from: number, agrees: boolean): void {
    const { pairing, visits } = this.parts
    if (this.open.get(uid) !== from) throw refuse(words.challengeMissing, errnoInviteState)
    // Closed before the next check, so a challenge is spent even when the game can't begin.
    this.close(uid)
    // Either of them may have begun a game since the challenge was sent.
    if (agrees && [from, uid].some((player) => visits.isPlaying(player))) throw refuse('有一方正在对局中')
    this.core.connections.push(from, 'onMsg_invitePlay', { result: 1, agree: agrees })
    if (!agrees) return
    // Whoever agrees once has the count for this challenger start afresh; the tally by address
    // stays as it is.
    this.lately.forget(pairOf(from, uid))
    pairing.seat(from, uid, { type: 'HYDZ', rule: ratedRule, creator: from })
  }

  /** Nobody's screen is always covered by strangers. */
  private checkPace(uid: number, target: number, asker: string): void {
    // The order matters: an eleventh try at the same person within the hour fails on the first
    // tally and isn't added to that of the address.
    const isAllowed = this.lately.take(pairOf(uid, target), mostAnHour.one) && this.strangers.take(`${asker} ${target}`, uid, mostAnHour.address)
    if (!isAllowed) throw refuse('对方暂不接受您的约战')
  }

  private lapse(target: number): void {
    const from = this.open.get(target)
    if (from === undefined) return
    this.close(target)
    this.core.connections.announce(from, 'onMsg_invitePlay', { result: 1, agree: false }, '对方没有应答')
  }

  private close(target: number): void {
    this.open.delete(target)
    // Without this the old deadline could end a later challenge to the same person.
    this.alarms.set(`challenge ${target}`, null, () => {})
  }
}

function pairOf(uid: number, target: number): string {
  return `one ${uid} ${target}`
}
