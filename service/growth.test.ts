/*
 * Makes more guests, logins and games than are kept, on a real database in a temporary folder, and
 * checks that the oldest went while the newest and a regular guest stayed.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { startFen } from '@/rules/position'
import { openCore } from './core/core'
import { steps } from './database'
import { buildService } from './service'
import { readSettings } from './settings'

it('lets old rows go first where somebody makes new ones without end', () => {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'growth-'))
  const { accounts, referee, store } = buildService(openCore(readSettings({ DATA_DIR: dataDir }), steps))
  onTestFinished(() => {
    // Closed first, so that the files are no longer in use when the folder goes.
    store.close()
    rmSync(dataDir, { recursive: true })
  })
  // The name goes into the SQL as it stands; only fixed ones are passed.
  const count = (table: string) => Number(store.row(`select count(*) as n from ${table}`)?.n)
  const connection = { login: null, address: '', send() {}, close() {}, drop() {} }

  store.transaction(() => {
    const regular = accounts.loginGuest('regular', '')
    accounts.enter(connection, accounts.needLogin(regular.uid, regular.originuid))
    for (let index = 0; index < 1300; index++) accounts.loginGuest(`device-${index}`, '')
    // A precision of -2 allows less than 50 either way: 1001 to 1099 rows pass, though 1301 guests
    // came.
    expect([count('account'), count('identity'), count('login')]).toEqual(Array(3).fill(expect.closeTo(1050, -2)))
    expect([accounts.loginGuest('regular', '').uid, accounts.loginGuest('device-1299', '').is_new]).toEqual([regular.uid, undefined])

    const logins = Array.from({ length: 60 }, () => accounts.loginGuest('regular', ''))
    // Of 60 logins the first ten no longer hold.
    expect(logins.filter(({ uid, originuid }) => accounts.checkLogin(uid, originuid))).toEqual(logins.slice(-50))

    const games = Array.from({ length: 510 }, () => referee.start(regular.uid, { level: 1, computer: 'black', fen: startFen }))
    // Likewise the ten oldest of 510 games are gone.
    expect(games.filter(({ gid }) => referee.find(regular.uid, gid))).toEqual(games.slice(-500))
  })
})
