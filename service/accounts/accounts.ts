import { createHash } from 'node:crypto'
import type { LoginReply } from '@/core/protocol/accounts'
import { errnoLoginGone, errnoNotFound } from '@/core/protocol/errno'
import type { SelfSettings, SettingName } from '@/core/protocol/settings'
import { seconds } from '../core/clock'
import type { Connection } from '../core/connections'
import type { Core } from '../core/core'
import type { Login } from '../core/login'
import { randomToken } from '../core/random'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import { closedAccount, defaultSettings, newAccount, type Account, type AccountKind } from './account'
import { MobileCodes, type Standing } from './mobile-codes'
import { MobileTickets } from './mobile-tickets'

interface Identity {
  provider: string
  subject: string
  uid: number
}

interface LoginRow {
  hash: string
  uid: number
  kind: AccountKind
  expires_at: number
  /** 1 once the login has entered the game server. */
  entered: 0 | 1
  ended_at?: number
  /** The digest of the address from which it entered last. */
  home?: string
}

const day = 86_400
const loginDays = 90
/** The newest are kept. */
const keptLogins = 50
const keptUnusedGuests = 1000
/** The seeds stand below. */
const firstUid = 10_001

/** Who people are, and which of their logins hold. */
export class Accounts {
  readonly mobileCodes: MobileCodes
  readonly mobileTickets: MobileTickets
  private readonly core: Core
  private readonly accounts: Table<Account>
  private readonly identities: Table<Identity>
  private readonly logins: Table<LoginRow>

  constructor(core: Core) {
    this.core = core
    this.mobileCodes = new MobileCodes(core)
    this.mobileTickets = new MobileTickets(core)
    this.accounts = core.store.table('account')
    this.identities = core.store.table('identity')
    this.logins = core.store.table('login')
  }

  find(uid: number): Account | undefined {
    return this.accounts.get({ uid })
  }

  get(uid: number): Account {
    const account = this.find(uid)
    if (!account) throw refuse('没有这个用户', errnoNotFound)
    return account
  }

  /** By uid, or by any part of the name; whoever is called exactly that comes first. */
  search(words: string, { limit, offset }: Page): number[] {
    const sql = `
      select uid from account where closed_at is null and (uid = ?1 or instr(lower(nickname), lower(?1)) > 0)
      order by uid = ?1 desc, nickname = ?1 desc, seen_at desc, uid limit ?2 offset ?3`
    return this.core.store.rows(sql, words, limit, offset).map(({ uid }) => Number(uid))
  }

  save(account: Account): void {
    this.accounts.put(account)
  }

  create(facts: Partial<Account> = {}): Account {
    const last = Number(this.core.store.row('select max(uid) as uid from account')?.uid ?? 0)
    const account = newAccount(Math.max(last + 1, firstUid), seconds(this.core.clock), facts)
    this.save(account)
    return account
  }

  /** The account that an outside proof stands for: a device, a provider's user id. */
  byIdentity(provider: string, subject: string): Account | undefined {
    const identity = subject ? this.identities.get({ provider, subject: digest(subject) }) : undefined
    return identity && this.find(identity.uid)
  }

  addIdentity(provider: string, subject: string, uid: number): void {
    this.identities.put({ provider, subject: digest(subject), uid })
  }

  /** What stands for him there, as it is kept; "" when he has no such proof. */
  identityOf(uid: number, provider: string): string {
    return this.identities.get({ uid, provider })?.subject ?? ''
  }

  /** `earlier` is the id that an older installation gave the device. */
  guestOf(device: string, earlier: string): Account | undefined {
    return this.byIdentity('device', device) ?? this.byIdentity('device', earlier)
  }

  /** The device is the guest's proof. */
  loginGuest(device: string, earlier: string): LoginReply {
    const known = this.guestOf(device, earlier)
    if (known?.closed_at) throw refuse('该游客账号已注销', undefined, { guest_closed: 1 })
    const account = known ?? this.createGuest()
    this.addIdentity('device', device, account.uid)
    const reply = this.issueLogin(account)
    if (!known) return { ...reply, is_new: 1 }
    return account.kind === 'yk' ? reply : { ...reply, bound_login: account.kind }
  }

  /** Guests who never came in make room for new ones. */
  private createGuest(): Account {
    const guest = this.create({ seen_at: 0 })
    if (guest.uid % 100 > 0) return guest
    const unused = "select uid from account where kind = 'yk' and seen_at = 0 and mobile is null and uid <= ?"
    for (const table of ['identity', 'login', 'account']) this.core.store.write(`delete from ${table} where uid in (${unused})`, guest.uid - keptUnusedGuests)
    return guest
  }

  byMobile(mobile: string): Account | undefined {
    return this.accounts.get({ mobile })
  }

  /** What the number's owner is to those who ask from there. */
  standingOf(mobile: string, asker: string): Standing {
    const owner = this.byMobile(mobile)
    if (!owner) return 'stranger'
    return this.logins.find({ uid: owner.uid }).some(({ home }) => home === digest(asker)) ? 'neighbour' : 'member'
  }

  /** Gives the account this number, which its user has proven, in place of the one it had. */
  setMobile(uid: number, mobile: string): void {
    const holder = this.byMobile(mobile)
    if (this.get(uid).closed_at) throw refuse('该账号已注销')
    if (holder && holder.uid !== uid) throw refuse('该手机号已绑定其他账号')
    this.change(uid, { mobile })
  }

  issueLogin({ uid, kind }: Account): LoginReply {
    const now = seconds(this.core.clock)
    const token = randomToken(this.core.random)
    const expires = now + loginDays * day
    this.core.store.write('delete from login where uid = ? and (expires_at < ? or ended_at is not null)', uid, now)
    this.logins.put({ hash: digest(token), uid, kind, expires_at: expires, entered: 0 })
    const old = 'select hash from login where uid = ? order by expires_at desc, rowid desc limit -1 offset ?'
    this.core.store.write(`delete from login where hash in (${old})`, uid, keptLogins)
    return { uid, originuid: token, expire_time: expires }
  }

  checkLogin(uid: unknown, token: unknown): Login | null {
    if (typeof token !== 'string' || !token) return null
    const row = this.logins.get({ hash: digest(token) })
    if (!row || String(row.uid) !== String(uid) || row.ended_at || row.expires_at < seconds(this.core.clock)) return null
    return this.find(row.uid)?.closed_at ? null : { uid: row.uid, id: row.hash }
  }

  needLogin(uid: unknown, token: unknown): Login {
    const login = this.checkLogin(uid, token)
    if (!login) throw refuse('登录已失效，请重新登录', errnoLoginGone)
    return login
  }

  /** One login per account plays: the others that have entered end here, also those that are away just now. */
  enter(connection: Connection, login: Login): void {
    const now = seconds(this.core.clock)
    const { store, connections } = this.core
    store.write('update login set ended_at = ? where uid = ? and hash <> ? and entered = 1 and ended_at is null', now, login.uid, login.id)
    const atHome = "update login set entered = 1, doc = json_set(doc, '$.home', ?1) where hash = ?2 and (entered = 0 or doc ->> '$.home' is not ?1)"
    store.write(atHome, digest(connection.asker ?? ''), login.id)
    store.write('update account set seen_at = ? where uid = ?', now, login.uid)
    connections.enter(connection, login)
  }

  endLogin(login: Login): void {
    this.core.store.write('update login set ended_at = ? where hash = ?', seconds(this.core.clock), login.id)
    this.core.connections.endLogin(login)
  }

  /** For good: nobody signs in to it any more, and number and identities are free for a new account. */
  close(uid: number): void {
    const { store, clock, connections } = this.core
    const now = seconds(clock)
    this.save(closedAccount(this.get(uid), now))
    // The device keeps its guest's, so that it is told and makes no second one.
    store.write("delete from identity where uid = ? and provider <> 'device'", uid)
    store.write('update login set ended_at = ? where uid = ? and ended_at is null', now, uid)
    for (const connection of connections.of(uid)) connections.leave(connection)
  }

  settings(account: Account): SelfSettings {
    return { ...defaultSettings, ...account.settings }
  }

  change(uid: number, facts: Partial<Account>): void {
    this.save({ ...this.get(uid), ...facts })
  }

  changeSetting(uid: number, name: SettingName, value: number): void {
    const account = this.get(uid)
    this.save({ ...account, settings: { ...account.settings, [name]: value } })
  }
}

/** Tokens and device ids open accounts, so only their digest is kept. */
function digest(secret: string): string {
  return createHash('sha256').update(secret).digest('hex')
}
