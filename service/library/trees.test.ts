/*
 * Plays four short games between two users of a local service and asks for them through the tree
 * routes, as their owner and as the other user. It covers counting by colour, transposed move
 * orders, opening categories and the setting that hides games. The four records are shared by all
 * the checks, so another game would change the expected counts.
 */
import { originOfRoom } from '@/core/protocol/records'
import { expect, it, onTestFinished } from 'vitest'
import type { OpeningCategory, TreeGame, TreeMove } from '@/core/protocol/trees'
import { startFen } from '@/rules/position'
import { LocalService } from '../testing/local-service'

it('shows a user’s games move by move, with his wins, and to others only as long as he likes', async () => {
  const local = new LocalService()
  onTestFinished(() => local.close())
  const { accounts, records } = local.service
  const [mine, his] = [accounts.create().uid, accounts.create().uid]
  const play = (red_uid: number, black_uid: number, moves: string, result: number) =>
    records.add({ red_uid, black_uid, origin: originOfRoom.HYDZ, result, title: '', redname: '', blackname: '', reason: '', fen: startFen, moves: moves.split(' ') })
  play(mine, his, 'h2e2 h7e7 h0g2', 1)
  play(mine, his, 'b2e2 b7e7', 2)
  // Reaches the same position as the first game after three moves, by another order and with the
  // colours exchanged.
  const transposed = play(his, mine, 'h0g2 h7e7 h2e2', 2)
  const unnamed = play(his, mine, 'a0a1', 1)
  const lines = new Map([mine, his].map((uid) => [uid, local.connect(uid, () => {})]))
  for (const line of lines.values()) line.enter()
  const ask = async <Row>(uid: number, route: string, body: object) =>
    (await lines.get(uid)?.ask(`tree.treeHandler.${route}`, { type: 'user_s', infoUid: mine, role: 'r', ...body }))?.data as Row[]

  // Two games had mine as red: he lost the one that began with b2e2 and won the one with h2e2. The
  // move counters at the end of the FEN don't matter.
  expect(await ask<TreeMove>(his, 'getUserTree', { fen: `${startFen} - - 0 1` })).toEqual([
    { move: 'b2e2', result: { w: 0, h: 0, l: 1 }, kj: '中炮局', nums: 0 }, { move: 'h2e2', result: { w: 1, h: 0, l: 0 }, kj: '中炮局', nums: 0 },
  ])
  // Two games lead here, but role b leaves just the one in which mine had black.
  const same = 'rnbakabnr/9/1c2c4/p1p1p1p1p/9/9/P1P1P1P1P/1C2C1N2/9/RNBAKAB1R b'
  expect((await ask<TreeGame>(mine, 'getChessesByFen', { fen: same, role: 'b', page: 1 })).map(({ chessid }) => chessid)).toEqual([transposed])
  const [category] = await ask<OpeningCategory>(mine, 'getUserKjCategories', { pid: '0' })
  expect(category).toMatchObject({ name: '中炮局', hasChild: 1, nums: { w: 1, h: 0, l: 1 }, selfNums: { w: 1, h: 0, l: 1 } })
  expect(await ask<TreeGame>(mine, 'getChessesByCid', { cid: category!.id })).toHaveLength(2)
  // The game that began with a0a1 fits no named opening and lands in the last category. Red won
  // it, so it is a loss for mine as black.
  const other = (await ask<OpeningCategory>(mine, 'getUserKjCategories', { pid: '0', role: 'b' })).at(-1)
  expect(other).toMatchObject({ name: '其他', hasChild: 0, nums: { w: 0, h: 0, l: 1 } })
  expect((await ask<TreeGame>(mine, 'getChessesByCid', { cid: other!.id, role: 'b' })).map(({ chessid }) => chessid)).toEqual([unnamed])
  // The moves were open to him above, but the categories stay with their owner whatever the
  // setting says.
  expect(await ask(his, 'getUserKjCategories', { pid: '0' })).toEqual([])

  const account = accounts.get(mine)
  accounts.save({ ...account, settings: { ...account.settings, show_chess: 0 } })
  expect([await ask(his, 'getUserTree', { fen: startFen }), (await ask(mine, 'getUserTree', { fen: startFen })).length]).toEqual([[], 2])
})
