/*
 * Holds the places that a player is told against the lists themselves, for the whole country, his
 * province and his city. Both tests share one service and one client, and `ranking` asks as
 * whoever `places` signed in last, so `places` has to run first.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { LevelRankRow, LevelRanks } from '@/core/protocol/ranks'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let client: Client
beforeAll(async () => {
  service = await startService()
  client = service.client()
})
afterAll(() => service.close())

const places = async (uid: number, level: number) => {
  await client.signInAs(uid)
  return (await client.api<{ paiming: LevelRanks }>('do=chess&op=ai_rank_self', { level_id: String(level) })).data.paiming
}

async function ranking(level: number, type: 1 | 2 | 3): Promise<LevelRankRow[]> {
  const rows: LevelRankRow[] = []
  // Only an empty page ends the loop, so the end of the list must come with errno 0 too.
  for (let page = 1; ; page++) {
    const { errno, data } = await client.api<{ list: LevelRankRow[] }>('do=chess&op=ai_rank_data', { level_id: String(level), page: String(page), type: String(type) })
    expect(errno).toBe(0)
    if (data.list.length === 0) return rows
    rows.push(...data.list)
  }
}

it('puts everybody where the lists show him', async () => {
  const own = await places(1001, 2)
  expect(own).toMatchObject({ resideprovince: '北京市', residecity: '北京市' })
  const lists = [await ranking(2, 1), await ranking(2, 2), await ranking(2, 3)]
  // Somebody missing from a list would give 1 + -1 = 0, which is no place.
  expect(lists.map((rows) => 1 + rows.findIndex(({ uid }) => uid === 1001))).toEqual(
    [own.nationalitypaihang, own.resideprovincepaihang, own.residecitypaihang],
  )
  expect(lists[0]!.length).toBeGreaterThan(lists[1]!.length)
  const wins = lists[0]!.map(({ win }) => win)
  expect(wins).toEqual([...wins].sort((a, b) => b - a))
  // Nobody may appear twice, which would happen if the order shifted between pages.
  expect(new Set(lists[0]!.map(({ uid }) => uid)).size).toBe(lists[0]!.length)
})

it('has no place for who hasn’t played, and no neighbours for who hasn’t told where he lives', async () => {
  // The exact comparison also shows that the three places are left out, not sent as 0.
  expect(await places(1004, 2)).toEqual({ resideprovince: '', residecity: '' })
  // Still signed in as 1004, who has no province or city; level 99 has no players.
  expect([await ranking(2, 2), await ranking(2, 3), await ranking(99, 1)]).toEqual([[], [], []])
  expect(await client.api('do=chess&op=ai_win_rate', { level_id: '99' })).toMatchObject({ data: { win: 0, lose: 0, draw: 0, pass: 0 } })
})
