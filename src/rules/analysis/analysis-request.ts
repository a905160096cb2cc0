import type { AnalysisRequest } from '@/core/protocol/engine'
import { formatPosition, type Position } from '../position'

type Passed = Pick<AnalysisRequest, 'engineIndex' | 'type' | 'caltime' | 'aiRed' | 'aiBlack' | 'manMachine' | 'movetime' | 'rule' | 'chessid'>

export interface AnalysisInputs extends Passed {
  /** Every position of a line, the first one of the game first. */
  positions: readonly Position[]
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
    positions, moveLines, idx, engineLevel, libraryKind, instId, seq, nodeId, forcedSearchMoves, forceIsAiPlay, ...passed
  } = inputs
  const [start, position] = [positions[0], positions[idx]]
  if (!position || !instId || moveLines.length < idx) return null
  const isAiTurn = position.side === 'red' ? passed.aiRed : passed.aiBlack
  return {
    ...passed,
    reqId: `${instId}.${seq}`,
    currentId: nodeId,
    isDepth: engineLevel,
    isStartLibrary: libraryKind,
    isAiPlay: isAiTurn === true && forceIsAiPlay !== false,
    movesIndex: idx,
    offSign: start.side === 'black' ? 1 : 0,
    rootFen: formatPosition(start),
    fen: formatPosition(position),
    moves: moveLines.slice(0, idx),
    ...(forcedSearchMoves?.length && { searchMoves: [...forcedSearchMoves] }),
  }
}
