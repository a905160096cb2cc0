/*
 * Checks the blacklist through a client's requests to one running service: adding, paging, taking
 * off, and what is refused. The steps build on each other, so their order matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Member } from '@/core/protocol/members'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
beforeAll(async () => {
  service = await startService()
})
afterAll(() => service.close())

const black = (client: Client, blackUid: number) => client.request('game.gameHandler.black', { blackUid })
const uidsOf = async (client: Client, page: number) =>
  (await client.request<Member[]>('game.gameHandler.blackList', { page })).data.map(({ uid }) => uid)

it('keeps a blacklist for each person alone', async () => {
  const client = service.client()
  await client.enterAs(1002)
  expect(await client.request('game.gameHandler.blackList', { page: 1 })).toEqual({ errno: 1, message: '', data: [] })
  // From 1101 to 1121 are 21 people, one more than a page of 20 holds.
  for (let uid = 1101; uid <= 1121; uid++) expect(await black(client, uid)).toMatchObject({ errno: 0, data: { result: 1 } })
  expect([(await uidsOf(client, 1)).length, (await uidsOf(client, 2)).length]).toEqual([20, 1])
  // The second request for 1101 takes him off. The 20 who are left fill page one, so page two is
  // empty and answers errno 1.
  expect(await black(client, 1101)).toMatchObject({ errno: 0, data: { result: 0 } })
  expect(await client.request('game.gameHandler.blackList', { page: 2 })).toMatchObject({ errno: 1 })

  expect(await black(client, 1002)).toMatchObject({ errno: 40000 })
  expect(await black(client, 999_999)).toMatchObject({ errno: 40400 })
  expect(await client.request('game.gameHandler.blackList', { page: 1, infoUid: 1001 })).toMatchObject({ errno: 40300 })
})
