/*
 * Checks the phase scores and the list of faults using made-up score sequences. The review helper
 * gives every ply the same move and alternates the side to move, red first, so only scores, boards
 * and prices differ between cases.
 */
import { expect, it } from 'vitest'
import { startBoardFen } from '../fen'
import { parsePosition } from '../position'
import { buildReviewReport } from './review-report'

const fewPieces = '4k4/9/9/9/9/9/9/9/9/R3K4'
/**
 * Without red's pawns this is no longer the usual start, so there is no opening phase, but both
 * sides keep too much material for an ending.
 */
const manyPieces = startBoardFen.replace('P1P1P1P1P', '9')

interface Facts {
  start?: string
  later?: string
  analyseParam?: object
  /** The engine would have played every move too. */
  isBest?: boolean
}

/** A game told by its scores alone. */
function review(scores: (number | null)[], { start = startBoardFen, later = start, analyseParam, isBest }: Facts = {}) {
  const line = scores.map((score, ply) => ({
    position: parsePosition(`${ply === 0 ? start : later} ${ply % 2 === 0 ? 'w' : 'b'}`), score, step: 'h2e2', tipsStep: isBest ? ['7747'] : [],
  }))
  return buildReviewReport(line, analyseParam)
}

it('takes off for what a move has lost, phase by phase', () => {
  // 150 lost in the opening cost log2(100) = 6.6 points, 1100 in the middle game log100(1000) = 1.5.
  expect(review([0, -150, -150]).report).toMatchObject({ red: { kaiju: 93, zonghe: 93 }, black: { kaiju: 100, zonghe: 100 } })
  const middle = review([0, -1100], { start: manyPieces }).report.red
  expect(middle).toEqual({ zhongju: 98, canju: 100, losekill: 0, shiwu: 1, zonghe: 98, haszhongju: 1, hascanju: 0 })
  // A missing score prevents any deduction, yet the ending is still noted at ply 1.
  expect(review([0, null, 0, -300], { start: fewPieces }).report).toMatchObject({ canIndex: 1, red: { canju: 98, hascanju: 1 }, black: { hascanju: 1 } })
  // Ply 21 is the first after the opening: 250 lost costs log100(150) = 1.09 of the middle game's
  // points.
  const whole = review([...Array(21).fill(0), -250, -250], { later: manyPieces }).report
  expect([whole.red.kaiju, whole.red.zhongju, whole.red.zonghe]).toEqual([100, 98, 99])
  // A base of 1 makes the penalty infinite, which ends as 0 points; the null limit counts as 0, so
  // 150 lost is a mistake.
  expect(review([0, -150], { analyseParam: { BK: { log: '1' }, SW: { S: null } } }).report.red).toMatchObject({ kaiju: 0, zonghe: 0, shiwu: 1 })
})

it('lists missed kills and mistakes of both sides, none where the engine agrees', () => {
  // Red's fall from exactly 10000 to 9000 is listed as neither kind, since both tests of the
  // standing are strict.
  const game = [29_900, -100, -29_800, 500, 10_000, 9000, -29_900, -29_900, 50, -300]
  expect(review(game).mistakes).toEqual([{ id: 0, type: 1 }, { id: 3, type: 4 }, { id: 7, type: 2 }, { id: 8, type: 3 }])
  expect(review(game, { isBest: true }).mistakes).toEqual([])
})
