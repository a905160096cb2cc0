import { record } from '@/core/json'
import { isSameBoard } from '../board'
import { toDigitMove } from '../move-text'
import { startPosition } from '../position'
import type { TreeNode } from '../tree/tree-node'
import { majorPieceMaterial, reviewPhaseParams } from './phase-params'

/** How well one side has played, each part from 0 to 100. */
export interface PhaseScores {
  /** Missing when the game didn't start from the usual position. */
  kaiju?: number
  zhongju: number
  canju: number
  /** Missed kills and mistakes. */
  losekill: number
  shiwu: number
  /** All in all. */
  zonghe: number
  /** 1: the side has moved in that phase. */
  haszhongju: 0 | 1
  hascanju: 0 | 1
}

export interface ReviewReport {
  red: PhaseScores
  black: PhaseScores
  /** Plies to the first position of the ending, 0 when the game never got there. */
  canIndex: number
}

export interface ReviewMistake {
  /** Plies to the position before the move. */
  id: number
  /** A kill missed by red, by black; a mistake of red's, of black's. */
  type: 1 | 2 | 3 | 4
}

type Phase = 'kaiju' | 'zhongju' | 'canju'

/** So long the opening lasts. */
export const openingPlies = 20
const won = 10_000
const mate = 29_000

/** Judges a game whose positions an engine has scored, as red sees them; `analyseParam` has the server's own prices for faults. */
export function buildReviewReport(line: readonly Pick<TreeNode, 'position' | 'score' | 'step' | 'tipsStep'>[], analyseParam?: unknown): {
  report: ReviewReport
  mistakes: ReviewMistake[]
} {
  const params = readParams(analyseParam)
  const isUsualStart = isSameBoard(line[0].position.board, startPosition.board)
  const sides = { red: freshScores(isUsualStart), black: freshScores(isUsualStart) }
  const mistakes: ReviewMistake[] = []
  let canIndex = 0

  for (let index = 1; index < line.length; index++) {
    const [before, after] = [line[index - 1], line[index]]
    const mover = before.position.side
    const scores = sides[mover]
    const material = majorPieceMaterial(after.position.board)
    const isOpening = isUsualStart && index <= openingPlies
    const isEnding = !isOpening && material.red < params.isCJ && material.black < params.isCJ
    if (isEnding) {
      scores.hascanju = 1
      canIndex ||= index
    }
    if (!isScore(before.score) || !isScore(after.score)) continue

    const view = mover === 'red' ? 1 : -1
    const loss = (before.score - after.score) * view
    const phase: Phase | null = isOpening ? 'kaiju' : isEnding ? 'canju' : after.score < mate ? 'zhongju' : null
    if (phase === 'zhongju') scores.haszhongju = 1
    if (phase) scores[phase] = (scores[phase] ?? 0) - penaltyOf(loss, params[phase])

    if (toDigitMove(before.tipsStep[0]) === toDigitMove(after.step)) continue
    const standing = before.score * view
    if (loss > params.losekill && standing > won) {
      scores.losekill += 1
      mistakes.push({ id: index - 1, type: mover === 'red' ? 1 : 2 })
    } else if (loss > params.shiwu && standing < won) {
      scores.shiwu += 1
      mistakes.push({ id: index - 1, type: mover === 'red' ? 3 : 4 })
    }
  }

  // Red's phases decide for both sides.
  const { haszhongju, hascanju } = sides.red
  const finished = (scores: PhaseScores): PhaseScores => {
    const parts = [scores.kaiju, haszhongju ? scores.zhongju : undefined, hascanju ? scores.canju : undefined].filter((part) => part !== undefined)
    const zonghe = parts.length > 0 ? parts.reduce((sum, part) => sum + part, 0) / parts.length : 0
    return {
      ...scores,
      ...(scores.kaiju !== undefined && { kaiju: wholeScore(scores.kaiju) }),
      zhongju: wholeScore(scores.zhongju),
      canju: wholeScore(scores.canju),
      zonghe: wholeScore(zonghe),
    }
  }
  return { report: { red: finished(sides.red), black: finished(sides.black), canIndex }, mistakes }
}

function freshScores(isUsualStart: boolean): PhaseScores {
  return { ...(isUsualStart && { kaiju: 100 }), zhongju: 100, canju: 100, losekill: 0, shiwu: 0, zonghe: 0, haszhongju: 0, hascanju: 0 }
}

function isScore(value: number | null): value is number {
  return typeof value === 'number' && Number.isFinite(value)
}

interface Cost {
  S: number
  log: number
}

function penaltyOf(loss: number, { S, log }: Cost): number {
  return loss > S ? Math.log(loss - S) / Math.log(log) : 0
}

function wholeScore(score: number): number {
  return Number.isFinite(score) ? Math.max(0, Math.min(100, Math.trunc(score))) : 0
}

type Params = Record<Phase, Cost> & { losekill: number; shiwu: number; isCJ: number }

function readParams(given: unknown): Params {
  const { BK, BZ, BC, BS, SW, isCJ } = reviewPhaseParams
  const root = record(given)
  const cost = (name: string, usual: Cost): Cost => {
    const group = record(root[name])
    return { S: numberOf(group.S, usual.S), log: numberOf(group.log, usual.log) }
  }
  return {
    kaiju: cost('BK', BK),
    zhongju: cost('BZ', BZ),
    canju: cost('BC', BC),
    losekill: numberOf(record(root.BS).S, BS.S),
    shiwu: numberOf(record(root.SW).S, SW.S),
    isCJ: numberOf(root.isCJ, isCJ),
  }
}

/** Unlike a missing value, null counts as 0. */
function numberOf(value: unknown, usual: number): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : usual
}
