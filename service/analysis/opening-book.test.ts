/*
 * Checks which moves the opening book lists, how it scores them, and which one it lets an arrow or
 * the computer follow. The first test goes through the analysis request and reads the pushes; the
 * others call an `OpeningBook` built on the service's own parts. Each test opens its own service
 * and closes it at the end, so games added in one don't count in another.
 */
import { expect, it, onTestFinished } from 'vitest'
import { libraryKinds, type AnalysisPush, type AnalysisRequest } from '@/core/protocol/engine'
import { pushAnalyseAnalyseData } from '@/core/protocol/routes'
import { startBoardFen } from '@/rules/fen'
import { normalizeIccsMove, toDigitMove } from '@/rules/move-text'
import { positionsAlong, startFen, startPosition, type Position } from '@/rules/position'
import { efforts } from '../engine/evaluations'
import { readPosition } from '../engine/position'
import { readBase } from '../library/base-files'
import { FakeEngine } from '../testing/fake-engine'
import { openInside } from '../testing/inside'
import type { Pool } from '../trees/game-trees'
import { openings } from '../trees/openings'
import { OpeningBook } from './opening-book'
import { analysisOperations } from './ops'

const afterCannon = `${startBoardFen.replace('1C5C1', '1C2C4')} b`

it('tells what was played and thought in a position, and whether an opening leads there', async () => {
  const engine = new FakeEngine()
  const { service, registry, enter, close } = openInside(analysisOperations, { engine: () => engine })
  onTestFinished(close)
  // Adds one game for each result. As the expected rows show, 1 is a win for red, 2 for black and
  // 3 a draw: [1, 1, 3, 2] becomes 2, 1, 1. `nextGame` may be declared below, since this first
  // runs after it is set.
  const played = (pool: Pool, move: string, results: readonly number[]) =>
    service.gameTrees.add(results.map((result) => ({ chess: nextGame++, pool, fen: startFen, line: toDigitMove(move), result, isScored: false })))
  let nextGame = 1_000_000
  // The base is opened before the table is emptied. The book opens it too when asked, and in this
  // order only the games added below are counted.
  service.gameBase.open()
  service.store.write('delete from tree_move')
  played('masters', 'h2e2', [1, 1, 3, 2])
  played('masters', 'a3a4', [1, 1, 1, 3, 2])
  played('amateurs', 'b2e2', [1, 2])
  engine.lines = ({ depth }) => [{ depth: depth ?? 12, score: 40, moves: ['h9g7'] }]
  await service.evaluations.find(readPosition(afterCannon), efforts.study, { owner: 1 })

  const ask = async (uid: number, isStartLibrary: AnalysisRequest['isStartLibrary']) => {
    const { connection, pushes } = enter(uid)
    await registry.answer('analyse.analyseHandler.getData', { uid, login: connection.login, address: '', connection }, {
      reqId: 'an1.1', currentId: 0, isDepth: '17', isStartLibrary, type: 'all', movesIndex: 0, offSign: 0, fen: startFen, caltime: '0',
    })
    const results = () => pushes.filter(([name]) => name === pushAnalyseAnalyseData).map(([, push]) => push as AnalysisPush)
    // One push from the library and one from the engine; with `caltime` 0 no deeper search
    // follows.
    await expect.poll(() => results().length).toBe(2)
    const [library, found] = results()
    expect(found).toMatchObject({ type: 1, isKjk: true })
    return library?.result
  }
  const [member, guest] = [1001, 1002]
  // The move with more games comes first: five for a3a4, four for h2e2.
  expect(await ask(guest, 1)).toEqual([['a3a4', 3, 1, 1], ['h2e2', 2, 1, 1]])
  expect(await ask(guest, 2)).toEqual([['b2e2', 1, 0, 1]])
  expect([await ask(guest, 3), await ask(guest, 4)]).toEqual([[], []])
  // Black likes what came of it.
  expect(await ask(member, 3)).toEqual([['h2e2', 0, 0, 0, -40, -40]])
  // a3a4 is missing although it was played more often, as it doesn't lead to a named opening. The
  // counts are those of the masters, with the score added.
  expect(await ask(member, 4)).toEqual([['h2e2', 2, 1, 1, -40, -40]])
})

it('follows a move that somebody has looked at, however many have played another', () => {
  const { service, close } = openInside(analysisOperations)
  onTestFinished(close)
  const { evaluations, gameBase: base, gameTrees: trees } = service
  const book = new OpeningBook({ base, evaluations, trees })
  const asked = () => {
    const rows = book.find(libraryKinds.amateurs, startPosition)
    return { first: rows[0]?.[0], followed: book.followed(startPosition, rows) }
  }
  const { first, followed } = asked()
  expect([first, followed]).toEqual(['h2e2', 'h2e2'])
  // The cannon takes a horse, and is lost.
  trees.add(Array.from({ length: 600 }, (_, index) => ({ chess: 1_000_000 + index, pool: 'amateurs', fen: startFen, line: toDigitMove('h2h9'), result: 1, isScored: false })))
  // 600 games put h2h9 at the top and far exceed the ten that make a habit, yet it is neither
  // proven nor theory, so the move to follow stays the same.
  expect(asked()).toEqual({ first: 'h2h9', followed })
})

it('leaves out what loses, and no opening that has a name', () => {
  const { service, close } = openInside(analysisOperations)
  onTestFinished(close)
  service.gameBase.open()
  const { evaluations, gameBase: base, gameTrees: trees } = service
  const book = new OpeningBook({ base, evaluations, trees })
  // Sets the moves masters have played beside those the book shows, so a move left out can still
  // be seen.
  const rowsOf = (position: Position) => {
    const shown = new Set(book.find(libraryKinds.masters, position).map(([move]) => move))
    return trees.moves({ pool: 'masters' }, position).map(({ move }) => ({ move, isShown: shown.has(move) }))
  }
  const rows = readBase('habits').flatMap(({ position, blunders }) => rowsOf(readPosition(position)).map(({ move, isShown }) => ({ isBlunder: blunders.includes(move), isShown })))
  // Without a single blunder among the played moves, the loop below would prove nothing about
  // leaving them out.
  expect(rows.filter(({ isBlunder }) => isBlunder).length).toBeGreaterThan(0)
  for (const { isBlunder, isShown } of rows) expect(isShown).toBe(!isBlunder)
  for (const { line } of openings) {
    const moves = line.map(normalizeIccsMove)
    // The last move is cut off because only the position before each move is needed: a line of
    // three moves gives three positions, matched with moves 0, 1 and 2.
    for (const [ply, position] of positionsAlong(startPosition, moves.slice(0, -1)).entries()) {
      // A move that masters haven't played has no row and passes; only one that was played and
      // then left out fails.
      expect(rowsOf(position).find(({ move }) => move === moves[ply])?.isShown ?? true).toBe(true)
    }
  }
})
