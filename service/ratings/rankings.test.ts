/*
 * Checks the rankings through the same routes that the app calls, against a seeded service with a
 * clock that the tests can move. The places somebody is told are compared with where the full
 * lists have him, then the order of equals and the points for streaks are checked. All tests share
 * one service: ratings, a closed account and the advanced day stay for the tests after them, so
 * their order matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { RankRow } from '@/core/protocol/ranks'
import { ServiceClock } from '../core/clock'
import { openInside, type Inside } from '../testing/inside'
import { ratingOperations } from './ops'

const day = 86_400_000
const clock = new ServiceClock()
let inside: Inside
beforeAll(() => {
  inside = openInside(ratingOperations, { clock })
})
afterAll(() => inside.close())

async function ask<T>(route: string, uid: number, body: object): Promise<T> {
  const { data } = await inside.registry.answer(route, { uid, login: null, address: 'http://test' }, { ...body })
  return data as T
}

async function list(uid: number, query: object): Promise<RankRow[]> {
  const rows: RankRow[] = []
  // Asks page after page until one is empty, so the number of rows on a page doesn't matter here.
  for (let page = 1; ; page++) {
    const next = await ask<RankRow[]>('game.gameHandler.getPaihangList', uid, { type: 1, AI: 0, paihangType: '', ...query, page })
    if (next.length === 0) return rows
    rows.push(...next)
  }
}

const own = (uid: number, type: 1 | 2 | 3) => ask<Record<string, unknown>>('ws.wsHandler.geSelfRank', uid, { type })
/**
 * A uid that isn't found gives 1 + -1 = 0, which becomes undefined, just as the service answers
 * for who isn't listed.
 */
const placeIn = (rows: readonly RankRow[], uid: number) => 1 + rows.findIndex((row) => row.uid === uid) || undefined

it('shows everybody where the lists have him', async () => {
  for (const uid of [1001, 1103, 1130]) {
    for (const AI of [0, 1]) {
      const lists = [await list(uid, { AI }), await list(uid, { AI, type: 2 }), await list(uid, { AI, type: 3 })]
      const { nationalitypaihang, resideprovincepaihang, residecitypaihang } = await own(uid, AI ? 2 : 1)
      expect([nationalitypaihang, resideprovincepaihang, residecitypaihang]).toEqual(lists.map((rows) => placeIn(rows, uid)))
    }
    // "winscore" is asked with the scope of a province and still compared with the place among
    // all, since streak lists ignore `type`.
    const streaks = [await list(uid, { paihangType: 'today' }), await list(uid, { paihangType: 'winscore', type: 2 })]
    const { today, winscore } = await own(uid, 3)
    expect([today, winscore]).toEqual(streaks.map((rows) => placeIn(rows, uid)))
  }
})

it('lists who has played, once, and nobody who is a bot or has left', async () => {
  const { accounts, ratings } = inside.service
  const first = (await list(1004, {}))[0]!
  // All get the value of the present leader, so games decide, then the lower uid: 1005 with 42
  // leads, 1002 and 1003 follow with 41 each. 901 and 1007 would lead with 50 if they were listed.
  for (const [uid, games] of [[1002, 41], [1003, 41], [1005, 42], [1006, 0], [901, 50], [1007, 50]] as const) {
    ratings.put({ uid, line: 'strength', value: first.strength, games, wins: 0, draws: 0 })
  }
  accounts.close(1007)
  // Changed after the ratings were put, so the lists by place have to follow the account and not
  // only new games.
  accounts.change(1005, { province: '上海市', city: '上海市' })
  const rows = await list(1002, {})
  expect(rows.slice(0, 4).map(({ uid }) => uid)).toEqual([1005, 1002, 1003, first.uid])
  expect(rows.filter(({ uid }) => uid < 1000 || uid === 1006 || uid === 1007)).toEqual([])
  expect((await list(1002, { type: 3 })).slice(0, 2).map(({ uid }) => uid)).toEqual([1005, 1002])
  // `toEqual` passes over undefined properties: 1006 has no game and so no places, only his
  // province and city. 1004 gets an empty list for his province.
  expect([await own(1006, 1), await list(1004, { type: 2 })]).toEqual([{ resideprovince: '四川省', residecity: '成都市' }, []])
})

it('gives more for each win in a row against the computer, up to ten, and begins the day anew', async () => {
  const { ratings } = inside.service
  const rowOf = async () => (await list(1004, { paihangType: 'winscore', AI: 1 })).find(({ uid }) => uid === 1004)
  for (let win = 1; win <= 11; win++) ratings.countStreak(1004, 'win')
  // The first ten wins bring 1 + 2 + ... + 10 = 55 and the eleventh 10 again, which makes 65.
  expect(await rowOf()).toMatchObject({ winscore: 65, num: 65, times: 11 })
  await clock.advance(day)
  expect([await rowOf(), await list(1004, { paihangType: 'today' }), (await own(1004, 3)).today]).toMatchObject([{ winscore: 65, num: 0, times: 0 }, [], undefined])
  ratings.countStreak(1004, 'draw')
  ratings.countStreak(1004, 'win')
  // The draw ends the streak and brings nothing but counts as a game; the win after it is the
  // first of a new streak and brings 1. So 65 becomes 66, with 2 games today.
  expect(await rowOf()).toMatchObject({ winscore: 66, num: 1, times: 2 })
  expect(await own(1004, 3)).toMatchObject({ today: 1 })
})
