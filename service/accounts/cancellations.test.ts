/*
 * Tests how accounts close, on three levels. The first test goes through a running service and its
 * clients, the other two build the service straight on an empty database with a manual clock. Time
 * passes only as the tests move the clock, so a week's wait costs nothing. The last test compares
 * the tables that still name a closed account with a fixed list, which must be kept in step with
 * the schema.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { CancelStatus, LoginReply } from '@/core/protocol/accounts'
import type { Member } from '@/core/protocol/members'
import { startFen } from '@/rules/position'
import { Connections } from '../core/connections'
import { openCore } from '../core/core'
import { steps } from '../database'
import { buildService } from '../service'
import { readSettings } from '../settings'
import { codeOf } from '../testing/stand-in'
import { startService } from '../testing/start'

/**
 * In milliseconds, as the clocks here count; the service stores its dates in seconds.
 */
const day = 86_400_000

/** An empty database, and the service on it, as often as it starts. */
function emptyService() {
  // Each start shares this directory and store but gets its own clock and connections, so a second
  // start sees what the first one wrote, as after a restart.
  const dataDir = mkdtempSync(path.join(tmpdir(), 'service-'))
  const core = openCore(readSettings({ DATA_DIR: dataDir }), steps)
  const { store } = core
  onTestFinished(() => {
    // The store is closed first, because its database lies in the directory that goes next.
    store.close()
    rmSync(dataDir, { recursive: true })
  })
  const start = (clock: ManualClock) => buildService({ ...core, clock, connections: new Connections() })
  return { dataDir, store, start }
}

it('closes an account after seven days, unless its user thinks better of it', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  // One client's account is closed; the other stays usable for moving the clock and for looking at
  // what is left.
  const [leaving, other] = [service.client(), service.client()]
  const wait = (ms: number) => other.fetch('/dev/clock', { ms })
  const status = async () => (await leaving.api<CancelStatus>('do=self&op=cancel_status')).data
  const cancel = (op: string) => leaving.api(`do=self&op=cancel_${op}`, { confirm: '1' })
  const signIn = async (type: string, code: string) => (await other.api<LoginReply>('do=login', { type, code })).data

  leaving.login = await signIn('weixin', await codeOf(other, 'weixin', '小满'))
  const { uid } = leaving.login
  // The balance is given in hundredths: 1250 shows up as 12.5 in the warnings below.
  await other.fetch('/dev/give', { uid, mobile: '13700000001', aiMembership: 30, balance: 1250 })
  await leaving.connect()
  await leaving.enter()
  expect(await status()).toEqual({ state: 0, warnings: { balance: 12.5, commission: 0, income: 0, cashPending: 0, coins: 0, vipForever: 0, vipCount: 1 } })
  expect(await cancel('apply')).toMatchObject({ errno: 0 })
  expect(await cancel('apply')).toMatchObject({ errno: 40000, message: '您已提交过注销申请' })
  await wait(6 * day)
  // Six of the seven days are over, so one remains.
  expect(await status()).toMatchObject({ state: 3, remainDays: 1 })
  expect(await cancel('revoke')).toMatchObject({ errno: 0 })
  await wait(2 * day)
  // Day eight since the first request: its date has passed, and the account is still there because
  // revoking removed the row.
  expect(await status()).toMatchObject({ state: 0 })

  await cancel('apply')
  // Exactly seven days make the request due, as a date equal to the present counts as reached.
  await wait(7 * day)
  expect(await leaving.api('do=self&op=cancel_status')).toMatchObject({ errno: 50001 })
  expect(await leaving.enter()).toMatchObject({ errno: 50002 })
  await other.enterAs(1002)
  const { data: gone } = await other.request<Member>('game.gameHandler.getMemberInfo', { uid })
  expect(gone).toMatchObject({ nickname: '已注销用户', avatar: '/media/gen/avatar/0.png', realname: 0 })

  // Number and identity begin anew.
  const fresh = await signIn('weixin', await codeOf(other, 'weixin', '小满'))
  // The same provider user gets a new uid, since closing deleted the identity that led to the old
  // one.
  expect([fresh.is_new, fresh.uid === uid]).toEqual([1, false])
  // Binding the number again works only if the closed account no longer holds it.
  expect((await other.fetch('/dev/give', { uid: fresh.uid, mobile: '13700000001' })).errno).toBe(0)
})

it('closes those that fell due while the service was down, and leaves nothing of their users but games without a name', async () => {
  const { dataDir, start } = emptyService()
  // This clock is never moved, so the first service can't close the account itself; only the
  // restarted one can.
  const before = new ManualClock()
  const { accounts, cancellations, collections, ownRecords, records, uploads } = start(before)
  const { uid, nickname } = accounts.create()
  const game = { computer: 'black', levelName: '', fen: startFen, moves: ['b2e2'], result: 1, reason: '' } as const
  const id = records.addComputerGame({ uid, ...game })
  const tree = { fen: '', line: '7747', tree: ' 7747 1 0 0', notes: [] }
  const made = ownRecords.create(uid, tree, { source: 'create', attempt: '', result: 4, reason: '' })
  collections.file(uid, 'chess', [String(id)], { folder: 0 })
  const avatar = uploads.add({ extension: 'png', data: Buffer.from('face') })
  accounts.change(uid, { avatar })
  expect(records.get(id)?.redname).toBe(nickname)
  expect(existsSync(path.join(dataDir, avatar))).toBe(true)
  cancellations.apply(uid)

  // Eight days put the start one day past the date.
  const later = new ManualClock(before.now() + 8 * day)
  const restarted = start(later)
  // Moves no time, but lets the alarm run that the restart set for a date already past.
  await later.advance(0)
  // The closing time is when the work was done, not the day it had been due.
  expect(restarted.accounts.get(uid).closed_at).toBe(later.now() / 1000)
  expect(existsSync(path.join(dataDir, avatar))).toBe(false)
  // The game stays for its record, with the leaver's name replaced and the computer's side
  // untouched.
  expect(records.get(id)).toMatchObject({ redname: '已注销用户', blackname: expect.not.stringContaining('注销') })
  expect([records.get(made), collections.count(uid, 'chess')]).toEqual([undefined, 0])
})

/** What may name a closed account for ever. */
const staying = [
  // Money, and what it was paid for.
  'ad_reward coupon flow invitation member money_in purchase welcome_coupon withdrawal',
  // What others have read, or decided about him.
  'black comment comment_like conversation evaluation follow message post post_like report',
  // Only he could ask for it.
  'attempt chess_hidden chess_like endgame_progress ending_progress feedback hidden_message level_score login mm_game notice notice_seen present rated_day rating usage',
].join(' ').split(' ')

it('finds in no table what somebody should have removed when his account closed', async () => {
  const { store, start } = emptyService()
  const clock = new ManualClock()
  const { accounts, cancellations } = start(clock)
  // The account itself must exist, because closing reads and rewrites its row.
  const { uid } = accounts.create()
  const columnsOf = (table: string) => store.rows('select name, type from pragma_table_info(?)', table)
  // These two are left out: the account's row stays under its uid, and `apply` writes the
  // cancellation row itself.
  const tables = store.rows("select name from sqlite_master where type = 'table' and name not in ('account', 'cancellation')").map(({ name }) => String(name))
  // Found by column and not by a list, so a new table with a `uid` joins the test unasked.
  const personal = tables.filter((table) => columnsOf(table).some(({ name }) => name === 'uid'))
  for (const table of personal) {
    // One value per column in table order, as the insert names no columns. The `doc` has to be
    // JSON that the service can read; other columns get 1 or an empty text by their type.
    const values = columnsOf(table).map(({ name, type }) => (
      name === 'uid' ? uid : name === 'doc' ? '{"code":"","photo":""}' : String(type).toLowerCase() === 'integer' ? 1 : ''
    ))
    // Some rows bring those of other tables with them.
    store.write(`insert or ignore into ${table} values (${values.map(() => '?').join()})`, ...values)
  }
  // The table names still holding a row of this user.
  const naming = () => personal.filter((table) => store.row(`select 1 from ${table} where uid = ?`, uid))
  // Ignored inserts raise no error, so this makes sure that each table really has a row before the
  // closing is judged.
  expect(naming()).toEqual(personal)
  cancellations.apply(uid)
  await clock.advance(8 * day)
  // Fails both ways: when a table outside the list keeps its row, and when a listed one loses it.
  // A new table needs a keeper that forgets it, or a place in the list.
  expect(naming().sort()).toEqual(staying.sort())
})
