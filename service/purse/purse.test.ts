/*
 * Reads all changes of one seeded score page by page and holds them against the totals that the
 * member's info shows.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { Member } from '@/core/protocol/members'
import type { ScoreRecord } from '@/core/protocol/ranks'
import { startService } from '../testing/start'

it('pages through the changes of a score, newest first, and they add up to it', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.enterAs(1001)
  const ask = (type: number, page: number) => client.request<ScoreRecord[]>('ws.wsHandler.getScoreRecord', { type, page, psize: 20 })

  const pages = [await ask(1, 1), await ask(1, 2), await ask(1, 3)].map(({ data }) => data)
  // The seed gives this user 46 strength changes, at 20 a page.
  expect(pages.map((rows) => rows.length)).toEqual([20, 20, 6])
  const times = pages.flat().map(({ addtime }) => addtime)
  expect(times).toEqual([...times].sort((a, b) => b - a))
  const { strength, strengthnum } = (await client.request<Member>('game.gameHandler.getMemberInfo', { uid: 1001 })).data
  // Strength starts at 1000, so the changes add up to it only from there.
  expect([strength, strengthnum]).toEqual([pages.flat().reduce((sum, { num }) => sum + num, 1000), 46])
  // A page past the end is empty with errno 1, while a type beyond the four scores is refused.
  expect(await ask(1, 4)).toMatchObject({ errno: 1, data: [] })
  expect(await ask(5, 1)).toMatchObject({ errno: 40001 })
})
