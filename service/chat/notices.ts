import {
  interactionKinds, noticeChannels, type InteractionKind, type InteractionRow, type NoticeChannel, type NoticeTab, type NoticeTabType,
  type SystemNotice,
} from '@/core/protocol/chat'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import { Tally } from '../core/tally'
import type { Accounts } from '../accounts/accounts'
import type { Blacklist } from '../members/blacklist'
import type { Follows } from '../members/follows'

interface NoticeRow<Channel, Facts> {
  id?: number
  uid: number
  channel: Channel
  at: number
  /** What happened, where it is told once. */
  event?: string
  facts: Facts
}

type SystemFacts = Pick<SystemNotice, 'title' | 'content' | 'link'>
/** Who did it, and what to; the row of the list adds the rest. */
type InteractionFacts = Omit<InteractionRow, 'addtime' | 'nickname' | 'avatar'>

const tabNames: Readonly<Record<NoticeTabType, string>> = { fans: '粉丝', prize: '赞', comment: '评论', collect: '收藏' }
const tabs = ['fans', ...interactionKinds] as const

type Channel = NoticeChannel | NoticeTabType
export const allChannels: readonly Channel[] = [...tabs, ...noticeChannels]

const hour = 3_600_000
/** What one person does with another's things is told so often an hour; the rest is seen where it was done. */
const mostAnHour = 30

interface Parts {
  accounts: Accounts
  blacklist: Blacklist
  follows: Follows
}

/** What people are told of, by channel; what is read is read up to its number. */
export class Notices {
  private readonly core: Core
  private readonly parts: Parts
  private readonly system: Table<NoticeRow<NoticeChannel, SystemFacts>>
  private readonly interactions: Table<NoticeRow<InteractionKind, InteractionFacts>>
  private readonly seen: Table<{ uid: number; channel: Channel; last: number }>
  private readonly lately: Tally

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.system = core.store.table('notice')
    this.interactions = core.store.table('notice')
    this.seen = core.store.table('notice_seen')
    this.lately = new Tally(core.clock, hour)
  }

  tell(uid: number, channel: NoticeChannel, facts: SystemFacts, at = seconds(this.core.clock)): void {
    this.system.put({ uid, channel, at, facts })
  }

  /**
   * For every module in which others can do something with the user's things. Nobody is told of himself, nor of people from
   * whom he doesn't want to hear. `event` names what can happen again and is no news then.
   */
  tellOf(uid: number, channel: InteractionKind, facts: InteractionFacts, event?: string): void {
    const { accounts, blacklist } = this.parts
    if (uid === facts.uid || accounts.get(uid).bot || blacklist.has(uid, facts.uid)) return
    if (event && this.interactions.get({ uid, channel, event })) return
    if (!this.lately.take(`${facts.uid} ${uid}`, mostAnHour)) return
    this.interactions.put({ uid, channel, at: seconds(this.core.clock), event, facts })
  }

  /** Newest first, as the two below. */
  page(uid: number, channel: NoticeChannel, page: Page): SystemNotice[] {
    const seen = this.lastSeen(uid, channel)
    const rows = this.system.find({ uid, channel }, { order: 'id desc', ...page })
    return rows.map(({ id = 0, at, facts }) => ({ id, ...facts, status: id <= seen ? 1 : 0, addtime: at }))
  }

  interactionPage(uid: number, channel: InteractionKind, page: Page): (InteractionFacts & { addtime: number })[] {
    const rows = this.interactions.find({ uid, channel }, { order: 'id desc', ...page })
    return rows.map(({ at, facts }) => ({ ...facts, addtime: at }))
  }

  unread(uid: number, channel: Channel): number {
    const seen = this.lastSeen(uid, channel)
    if (channel === 'fans') return this.parts.follows.fansSince(uid, seen)
    return Number(this.core.store.row('select count(*) as n from notice where uid = ? and channel = ? and id > ?', uid, channel, seen)?.n)
  }

  readAll(uid: number, channel: Channel): void {
    const newest = channel === 'fans' ? this.parts.follows.newestFan(uid) : this.system.find({ uid }, { order: 'id desc', limit: 1 })[0]?.id
    this.seen.put({ uid, channel, last: newest ?? 0 })
  }

  tabs(uid: number): NoticeTab[] {
    return tabs.map((type) => ({ name: tabNames[type], num: this.unread(uid, type), type }))
  }

  allUnread(uid: number): number {
    return allChannels.reduce((sum, channel) => sum + this.unread(uid, channel), 0)
  }

  private lastSeen(uid: number, channel: Channel): number {
    return this.seen.get({ uid, channel })?.last ?? 0
  }
}
