import type { AnalysisRequest } from '@/core/protocol/engine'
import { fenWithSideToMove, sideToMoveAt } from '../tree/path-fens'

type Passed = Pick<AnalysisRequest, 'engineIndex' | 'type' | 'offSign' | 'caltime' | 'aiRed' | 'aiBlack' | 'manMachine' | 'movetime' | 'rule' | 'chessid'>

export interface AnalysisInputs extends Passed {
  /** Every position of the line, its root first. */
  stepFens: readonly string[]
  /** The moves between them. */
  moveLines: readonly string[]
  /** Which of the positions is asked about. */
  idx: number
  engineLevel: AnalysisRequest['isDepth']
  libraryKind: AnalysisRequest['isStartLibrary']
  instId: string
  seq: number
  nodeId: number
  forcedSearchMoves?: readonly string[]
  /** False asks for a plain evaluation even where the engine is to play. */
  forceIsAiPlay?: false
}

/** Null when the line has no such position. */
export function buildAnalysisRequest(inputs: AnalysisInputs): AnalysisRequest | null {
  const {
    stepFens, moveLines, idx, engineLevel, libraryKind, instId, seq, nodeId, forcedSearchMoves, forceIsAiPlay, ...passed
  } = inputs
  const { offSign, aiRed, aiBlack } = passed
  const fen = fenWithSideToMove(stepFens[idx], idx, offSign)
  if (!fen || !instId || moveLines.length < idx) return null
  const isAiTurn = sideToMoveAt(idx, offSign) === 'red' ? aiRed : aiBlack
  return {
    ...passed,
    reqId: `${instId}.${seq}`,
    currentId: nodeId,
    isDepth: engineLevel,
    isStartLibrary: libraryKind,
    isAiPlay: isAiTurn === true && forceIsAiPlay !== false,
    movesIndex: idx,
    rootFen: fenWithSideToMove(stepFens[0], 0, offSign),
    fen,
    moves: moveLines.slice(0, idx),
    ...(forcedSearchMoves?.length && { searchMoves: [...forcedSearchMoves] }),
  }
}
