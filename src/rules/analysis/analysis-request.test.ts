/*
 * Checks the request made for one position of a line, and when it asks the engine to play.
 */
import { expect, it } from 'vitest'
import { parsePosition, positionsAlong } from '../position'
import { buildAnalysisRequest, type AnalysisInputs } from './analysis-request'

/**
 * Two moves give three positions, with red, black and red to move.
 */
const positions = positionsAlong(parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 w'), ['a0a1', 'e9e8'])
const inputs: AnalysisInputs = {
  positions, moveLines: ['a0a1', 'e9e8'], idx: 1, engineLevel: '17', engineIndex: 1, libraryKind: 1,
  instId: 'air1', seq: 4, nodeId: 7, type: 'all',
}

it('asks for one position of a line', () => {
  // At index 1 only the first move is sent, the one that leads from `rootFen` to `fen`.
  expect(buildAnalysisRequest({ ...inputs, caltime: '0', forcedSearchMoves: ['e9e8'] })).toEqual({
    reqId: 'air1.4', currentId: 7, isDepth: '17', engineIndex: 1, isStartLibrary: 1, isAiPlay: false, type: 'all', movesIndex: 1,
    offSign: 0, rootFen: '4k4/9/9/9/9/9/9/9/9/R2K5 w', fen: '4k4/9/9/9/9/9/9/9/R8/3K5 b', moves: ['a0a1'], searchMoves: ['e9e8'], caltime: '0',
  })
  // Index 3 is past the last position.
  expect([buildAnalysisRequest({ ...inputs, idx: 3 }), buildAnalysisRequest({ ...inputs, positions: [] })]).toEqual([null, null])
})

it('wants a move where the engine plays the side to move', () => {
  const isAiPlay = (change: Partial<AnalysisInputs>) => buildAnalysisRequest({ ...inputs, ...change })?.isAiPlay
  expect(isAiPlay({ aiBlack: true })).toBe(true)
  expect(isAiPlay({ aiRed: true })).toBe(false)
  // Without the first position, index 1 is the one after both moves, where red is to move.
  expect(isAiPlay({ aiRed: true, positions: positions.slice(1) })).toBe(true)
  expect(isAiPlay({ aiBlack: true, forceIsAiPlay: false })).toBe(false)
})
