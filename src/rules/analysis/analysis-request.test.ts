import { expect, it } from 'vitest'
import { buildAnalysisRequest, type AnalysisInputs } from './analysis-request'

const fens = ['4k4/9/9/9/9/9/9/9/9/R2K5', '4k4/9/9/9/9/9/9/9/R8/3K5', '9/4k4/9/9/9/9/9/9/R8/3K5']
const inputs: AnalysisInputs = {
  stepFens: fens, moveLines: ['a0a1', 'e9e8'], idx: 1, offSign: 0, engineLevel: '17', engineIndex: 1, libraryKind: 1,
  instId: 'air1', seq: 4, nodeId: 7, type: 'all',
}

it('asks for one position of a line', () => {
  expect(buildAnalysisRequest({ ...inputs, caltime: '0', forcedSearchMoves: ['e9e8'] })).toEqual({
    reqId: 'air1.4', currentId: 7, isDepth: '17', engineIndex: 1, isStartLibrary: 1, isAiPlay: false, type: 'all', movesIndex: 1,
    offSign: 0, rootFen: `${fens[0]} w`, fen: `${fens[1]} b`, moves: ['a0a1'], searchMoves: ['e9e8'], caltime: '0',
  })
  expect([buildAnalysisRequest({ ...inputs, idx: 3 }), buildAnalysisRequest({ ...inputs, stepFens: [] })]).toEqual([null, null])
})

it('wants a move where the engine plays the side to move', () => {
  const isAiPlay = (change: Partial<AnalysisInputs>) => buildAnalysisRequest({ ...inputs, ...change })?.isAiPlay
  expect(isAiPlay({ aiBlack: true })).toBe(true)
  expect(isAiPlay({ aiRed: true })).toBe(false)
  expect(isAiPlay({ aiRed: true, offSign: 1 })).toBe(true)
  expect(isAiPlay({ aiBlack: true, forceIsAiPlay: false })).toBe(false)
})
