/*
 * Keeps clubs and their members in two tables and decides who may found, join, leave or manage a
 * club. A change that may alter who counts as a member goes through setStatus or remove; both end
 * in count, which writes the club's members field and calls dissolve at zero. The club row thus
 * changes underneath its callers, so a method has to read it again before putting it back whole. A
 * new club also gets a deadline: one alarm, set by waitForUnused, waits for the earliest, and
 * noteUse takes a club's deadline away.
 */
import { clubStatuses, longestClubName, longestClubNotice, type ClubProvince, type ClubStatus, type ClubTexts, type GivenStatus } from '@/core/protocol/clubs'
import { errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import type { Accounts } from '../accounts/accounts'
import { checkWords } from '../common/moderation'
import { Alarms } from '../core/alarms'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'

export interface Club extends ClubTexts {
  numbers: number
  /** Who leads it. */
  owner: number
  official: 0 | 1
  province: string
  city: string
  /** Those who are kept out aren't counted. A club without members is gone, but its number stays taken: people have talked under it. */
  members: number
  tables: number
  /** The opening that it is about. */
  opening?: number
  /** It goes then, unless somebody has opened a table or joined before. */
  unused_until?: number
}

/**
 * One row for a club and uid. It outlasts leaving just for those kept out, so that join can still
 * refuse them.
 */
interface Membership {
  club: number
  uid: number
  status: ClubStatus
  at: number
  /** 1: kept out, and has left by himself. */
  gone: 0 | 1
}

/** Which clubs somebody sees, and in what order. */
export type ClubView = { of: 'member'; uid: number } | { of: 'all' } | { of: 'province'; province: string }

type ClubFacts = Partial<Pick<Club, 'numbers' | 'official' | 'province' | 'city' | 'tables' | 'opening'>>

const mostLed = 3
const firstTables = 10
const daysToBegin = 10
const day = 86_400
const [firstNumber, numbers] = [100_000, 900_000]

/** Clubs, and who is what in which. */
export class Clubs {
  private readonly core: Core
  private readonly accounts: Accounts
  private readonly clubs: Table<Club>
  private readonly memberships: Table<Membership>
  private readonly alarms: Alarms

  constructor(core: Core, accounts: Accounts) {
    this.core = core
    this.accounts = accounts
    this.clubs = core.store.table('club')
    this.memberships = core.store.table('club_member')
    this.alarms = new Alarms(core)
    // Deadlines are stored with the clubs, so the alarm has to be set from them at the start, not
    // just after the next create.
    this.waitForUnused()
  }

  /**
   * A dissolved club keeps its row with members at 0 and is answered as undefined; freeNumber
   * reads the table itself and still sees it.
   */
  find(number: number): Club | undefined {
    const club = this.clubs.get({ numbers: number })
    return club && club.members > 0 ? club : undefined
  }

  need(number: number): Club {
    const club = this.find(number)
    if (!club) throw refuse('没有这个棋社', errnoNotFound)
    return club
  }

  /** The one that is about this opening. */
  ofOpening(opening: number): Club | undefined {
    return this.clubs.find({ opening }).find(({ members }) => members > 0)
  }

  /** Those that are about an opening. */
  ofOpenings(): Club[] {
    const rows = this.core.store.rows('select numbers from club where opening is not null and members > 0 order by numbers')
    return rows.flatMap((row) => this.find(Number(row.numbers)) ?? [])
  }

  /** Undefined for a visitor. */
  statusOf(uid: number, number: number): ClubStatus | undefined {
    return this.memberships.get({ club: number, uid })?.status
  }

  /** Who plays at its tables and talks in its chat. */
  isMember(uid: number, number: number): boolean {
    return (this.statusOf(uid, number) ?? 0) > 0
  }

  isManager(uid: number, number: number): boolean {
    return (this.statusOf(uid, number) ?? 0) > clubStatuses.member
  }

  /** Refuses everybody else. */
  needManager(uid: number, number: number): Club {
    const club = this.need(number)
    if (!this.isManager(uid, number)) throw refuse('只有社长和管理员可以操作', errnoNoRight)
    return club
  }

  page(view: ClubView, { limit, offset }: Page): Club[] {
    const { store } = this.core
    // The SQL pages through numbers and ends each order with the number, so that ties don't move
    // between pages; find then loads the whole clubs. Somebody's own list puts the clubs he leads
    // first, then the latest joined, and leaves out rows with gone = 1.
    const found =
      view.of === 'member'
        ? store.rows('select club as numbers from club_member where uid = ? and gone = 0 order by status = 3 desc, at desc, club limit ? offset ?', view.uid, limit, offset)
        : view.of === 'province'
          ? store.rows('select numbers from club where province = ? and members > 0 order by official desc, members desc, numbers limit ? offset ?', view.province, limit, offset)
          : store.rows('select numbers from club where members > 0 order by members desc, numbers limit ? offset ?', limit, offset)
    return found.flatMap((row) => this.find(Number(row.numbers)) ?? [])
  }

  provinces(): ClubProvince[] {
    const rows = this.core.store.rows("select province, count(*) as clubs from club where province <> '' and members > 0 group by province")
    return rows.map(({ province, clubs }) => ({ province: String(province), clubs: Number(clubs) }))
  }

  /** Everybody who is or was kept in mind: who leads it first, then the admins, then by the day they came, those kept out last. */
  people(number: number, words: string, { limit, offset }: Page): Pick<Membership, 'uid' | 'status'>[] {
    // Words may be a uid or part of a nickname: 1002 finds that uid and also a nickname containing
    // 1002, and without words everybody matches. max(m.status, 1) lifts -1 to 1, so the sort runs
    // 3, 2, then 1 and -1 together, and m.status = -1 moves the latter behind.
    const sql = `
      select m.uid, m.status from club_member m join account a on a.uid = m.uid
      where m.club = ?1 and (?2 = '' or m.uid = ?2 or instr(lower(a.nickname), lower(?2)) > 0)
      order by max(m.status, 1) desc, m.status = -1, m.at, m.uid limit ?3 offset ?4`
    return this.core.store.rows(sql, number, words, limit, offset).flatMap(({ uid }) => this.memberships.get({ club: number, uid: Number(uid) }) ?? [])
  }

  create(uid: number, texts: ClubTexts, facts: ClubFacts = {}): Club {
    const checked = checkTexts(texts)
    if (this.memberships.count({ uid, status: clubStatuses.leader }) >= mostLed) throw refuse(`每人最多创建 ${mostLed} 个棋社`)
    const { province, city } = this.accounts.get(uid)
    // Later spreads win: facts replace the defaults, and the checked texts replace both. The
    // deadline lies 10 × 86_400 = 864_000 seconds ahead, and facts can't change it.
    const club: Club = {
      numbers: facts.numbers ?? this.freeNumber(), owner: uid, official: 0, province, city, members: 1, tables: firstTables,
      unused_until: seconds(this.core.clock) + daysToBegin * day, ...facts, ...checked,
    }
    this.clubs.put(club)
    // Needs the club's row in place, because count writes the number of members into it.
    this.setStatus(club.numbers, uid, clubStatuses.leader)
    this.waitForUnused()
    return club
  }

  edit(uid: number, number: number, texts: ClubTexts): void {
    this.clubs.put({ ...this.needManager(uid, number), ...checkTexts(texts) })
  }

  /** False when he is in it already. */
  join(uid: number, number: number): boolean {
    this.need(number)
    const status = this.statusOf(uid, number)
    // Must come before the next check: he has a row too, even after leaving, and would be told
    // that he is in already.
    if (status === clubStatuses.keptOut) throw refuse('您已被该棋社拉黑，无法加入', errnoNoRight)
    if (status !== undefined) return false
    this.setStatus(number, uid, clubStatuses.member)
    this.noteUse(number)
    return true
  }

  /** Who is kept out stays so. A club that loses who led it goes to the one who has helped or been there longest. */
  leave(uid: number, number: number): void {
    const membership = this.memberships.get({ club: number, uid })
    if (!membership || membership.gone) throw refuse('您不在该棋社中')
    if (membership.status === clubStatuses.keptOut) this.memberships.put({ ...membership, gone: 1 })
    else this.remove(membership)
  }

  /**
   * Kept-out rows go as well, unlike in leave, and a club that he leads passes to an heir.
   */
  forget(uid: number): void {
    for (const membership of this.memberships.find({ uid })) this.remove(membership)
  }

  changeStatus(uid: number, number: number, target: number, status: GivenStatus): void {
    const { owner } = this.needManager(uid, number)
    const membership = this.memberships.get({ club: number, uid: target })
    if (!membership) throw refuse('对方不在该棋社中')
    if (target === owner || target === uid) throw refuse(target === uid ? '不能修改自己的身份' : '不能修改社长的身份', errnoNoRight)
    if (!membership.gone) this.setStatus(number, target, status)
    // He is free to come back.
    else if (status === clubStatuses.member) this.remove(membership)
    else if (status === clubStatuses.manager) throw refuse('对方已退出该棋社')
  }

  /** Somebody has opened a table or joined: it stays. */
  noteUse(number: number): void {
    // Read afresh here, so that what goes back, without the deadline, holds the count that
    // setStatus has just written for join.
    const { unused_until, ...club } = this.need(number)
    if (unused_until === undefined) return
    this.clubs.put(club)
    this.waitForUnused()
  }

  private setStatus(club: number, uid: number, status: ClubStatus): void {
    // A promotion or a ban keeps the day he came, on which the order in people and the choice of
    // an heir depend.
    const at = this.memberships.get({ club, uid })?.at ?? seconds(this.core.clock)
    this.memberships.put({ club, uid, status, at, gone: 0 })
    this.count(club)
  }

  private remove({ club, uid, status }: Membership): void {
    // The row goes before the heir is sought, or the leader would be found again as the highest
    // status. Without an heir, count then finds 0 and dissolves the club.
    this.memberships.remove({ club, uid })
    if (status === clubStatuses.leader) this.appointHeir(club)
    this.count(club)
  }

  private appointHeir(number: number): void {
    const club = this.clubs.get({ numbers: number })
    // A manager who came at 500 goes before a member who came at 100, because status is compared
    // first.
    const heir = this.core.store.row('select uid from club_member where club = ? and status > 0 order by status desc, at, uid limit 1', number)
    if (!club || !heir) return
    this.clubs.put({ ...club, owner: Number(heir.uid) })
    this.setStatus(number, Number(heir.uid), clubStatuses.leader)
  }

  /**
   * Counts the rows anew and doesn't add or subtract, so that a second call, as after appointHeir,
   * does no harm.
   */
  private count(number: number): void {
    const { store } = this.core
    const members = Number(store.row('select count(*) as n from club_member where club = ? and status > 0', number)?.n)
    store.write('update club set members = ? where numbers = ?', members, number)
    if (members === 0) this.dissolve(number)
  }

  private dissolve(number: number): void {
    const { store } = this.core
    // members is set here too, since the alarm gets here while it is still 1. Clearing
    // unused_until keeps waitForUnused from finding the same club due again.
    store.write("update club set members = 0, owner = 0, opening = null, unused_until = null, doc = '{}' where numbers = ?", number)
    for (const table of ['club_member', 'club_table']) store.write(`delete from ${table} where club = ?`, number)
  }

  private waitForUnused(): void {
    const next = this.core.store.row('select min(unused_until) as at from club')?.at
    this.alarms.onDate('unused', typeof next === 'number' ? next : null, () => {
      const due = this.core.store.rows('select numbers from club where unused_until <= ?', seconds(this.core.clock))
      for (const row of due) this.dissolve(Number(row.numbers))
      this.waitForUnused()
    })
  }

  private freeNumber(): number {
    for (;;) {
      // The remainder runs from 0 to 899_999, so numbers run from 100_000 to 999_999: a draw of
      // 1_000_000 leaves 100_000 and gives 200_000.
      const number = firstNumber + (Buffer.from(this.core.random(4)).readUInt32BE() % numbers)
      if (!this.clubs.get({ numbers: number })) return number
    }
  }
}

/**
 * A notice may be empty, a name may not. Returning just these two fields keeps anything else in
 * the object from overwriting the club when the result is spread over it.
 */
function checkTexts({ name, notice }: ClubTexts): ClubTexts {
  if (!name) throw refuse('请填写棋社名称')
  if (name.length > longestClubName) throw refuse(`棋社名称不能超过 ${longestClubName} 个字`)
  if (notice.length > longestClubNotice) throw refuse(`公告不能超过 ${longestClubNotice} 个字`)
  checkWords(`${name}\n${notice}`)
  return { name, notice }
}
