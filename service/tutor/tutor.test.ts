/*
 * Runs one lost game for two users through recording, engine looks and judging, then asks over the
 * socket as the client would. One of them has a plan with AI and the other doesn't, which shows
 * what is free and what is paid for. The steps build on each other: the looks come in two parts,
 * and the answers before and after the second part are compared.
 */
import { originComputer } from '@/core/protocol/records'
import { expect, it, onTestFinished } from 'vitest'
import type { GuideProgress, GuideStatistics, MistakePosition } from '@/core/protocol/trees'
import { startFen } from '@/rules/position'
import { aiLevel } from '../orders/plans'
import { LocalService } from '../testing/local-service'

/** Both rooks go to and fro; then red loses one. */
const quiet = ['a0a1', 'a9a8', 'a1a0', 'a8a9']
/**
 * Five rounds of four are plies 0 to 19, so `a1e1` is ply 22, the move that the scores below turn
 * into the mistake.
 */
const moves = [...quiet, ...quiet, ...quiet, ...quiet, ...quiet, 'a0a1', 'a9a8', 'a1e1', 'a8a9', 'e1e2', 'a9a8']

it('tells a player what his reviewed games say, and gives him the very positions in which he went wrong', async () => {
  const local = new LocalService()
  onTestFinished(() => local.close())
  const { accounts, gameReviews, orders, records } = local.service
  const [player, member] = [accounts.create().uid, accounts.create().uid]
  // Only this one may see positions; the other must meet the paywall.
  orders.extend(member, aiLevel, 30)
  const results = [player, member].map((red_uid) => {
    const game = { red_uid, origin: originComputer, result: 2, title: '', redname: '甲', blackname: '乙', reason: '' }
    return records.add({ ...game, fen: startFen, moves })
  })
  // Each question opens a line of its own and enters before asking.
  const ask = async <Answer>(uid: number, op: string, body: object) => {
    const line = local.connect(uid, () => {})
    line.enter()
    return (await line.ask(`tree.treeHandler.${op}`, { infoUid: uid, type: 'user_s', ...body })) as { errno: number; message: string; data: Answer }
  }

  // The game counts towards the total as soon as it is recorded, but not as a success before it
  // has its looks.
  expect((await ask<GuideProgress>(player, 'getProgress', {})).data).toEqual({ total: 1, success: 0, yuzhi: 50 })
  // There is one look more than moves, 27 for 26, as the position after the last move has one too.
  // The score falls from 0 to -900 between positions 22 and 23. Ply 3 is left out, so the game
  // isn't judged yet and `s_z` stays 0.
  for (const chess of results) gameReviews.keepLooks(chess, [...moves, ''].map((_, ply) => (ply === 3 ? null : { score: ply > 22 ? -900 : 0, best: 'b0c2' })))
  expect((await ask<GuideStatistics>(player, 'getUserStatistics', { op: 'init' })).data.m.s_z).toBe(0)
  // Fills just the gap at ply 3. The nulls before it must not wipe out the looks kept earlier.
  for (const chess of results) gameReviews.keepLooks(chess, [null, null, null, { score: 0, best: 'b9c7' }])

  expect((await ask<GuideProgress>(player, 'getProgress', {})).data.success).toBe(1)
  expect((await ask<GuideStatistics>(player, 'getUserStatistics', { op: 'init' })).data).toMatchObject({
    r: { f: 100, w_r: 0, n: { w: 0, h: 0, l: 1 } }, b: { n: { w: 0, h: 0, l: 0 } }, m: { s_j: 1, s_z: 1 }, c: { f: -1, l: [] }, j_s: { z: 100, l_z: 0 }, eng: { z: -1 },
  })
  // The answer must be the position before ply 22, with red to move. Its step `0848` is `a1e1`:
  // files count from 0 at the left, ranks from 0 at the top.
  const question = { op: 'getFens', page: 1, l_type: 'm' }
  expect((await ask<MistakePosition[]>(member, 'getUserStatistics', question)).data).toEqual([
    { fen: '1nbakabnr/r8/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/R8/1NBAKABNR w', role: 'r', step: '0848', result: 2, redname: '甲', blackname: '乙', addtime: expect.any(Number) },
  ])
  expect(await ask(player, 'getUserStatistics', question)).toMatchObject({ message: expect.stringContaining('开通VIP可') })
  // Even a free request is refused when it is about another user.
  expect((await ask(player, 'getUserStatistics', { op: 'init', infoUid: member })).errno).not.toBe(0)
})
