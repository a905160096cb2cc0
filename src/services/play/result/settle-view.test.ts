/*
 * Checks the wording and the choices in the result view of a game judged on the device. Each row
 * changes a few fields of one won game, and only the fields that it names are compared.
 */
import { expect, it } from 'vitest'
import { buildLocalSettleView, type LocalGame } from './settle-view'

/**
 * 37 half-moves are rounded up to full rounds, ceil(37 / 2) = 19, which gives the 共19回合 of the
 * rows that keep `movesIndex`.
 */
const game: LocalGame = {
  userWin: true,
  reason: '将死',
  movesIndex: 37,
  levelName: '三级',
  userIsRed: true,
  me: { nickname: '我', rankText: '' },
  opponent: { nickname: 'Orvalo', rankText: '三级' },
}

// `userIsFirst` outweighs the colour: black who moved first reads 先, while the draw, which leaves
// it out, falls back to the colour and reads 后.
it.each<[string, Partial<LocalGame>, object]>([
  ['a win', {}, {
    tipKind: 'gameCheckmate',
    settle: { resultKind: 'sheng', resultLine: '先胜 Orvalo', subline: '人机对战，共19回合，将死', rematchKind: 'again', reviewable: true },
  }],
  ['a loss as black who moved first', { userWin: false, userIsRed: false, userIsFirst: true, reason: '对方困毙' }, {
    tipKind: 'gameStalemate', settle: { resultKind: 'fu', resultLine: '先负 Orvalo' },
  }],
  ['a draw before the first move', { userWin: null, userIsRed: false, reason: '', movesIndex: 0 }, {
    tipKind: 'gameLose', settle: { resultKind: 'he', resultLine: '后和 Orvalo', subline: '人机对战，共0回合，对局结束', reviewable: false },
  }],
  ['a lost practice', { userWin: false, endingMode: true, lossRematchKind: 'retry', reason: '超时' }, {
    tipKind: 'gameLose', settle: { resultLine: '', subline: '练一练，共19回合，超时', rematchKind: 'retry' },
  }],
])('tells %s', (_name, change, shown) => {
  expect(buildLocalSettleView({ ...game, ...change })).toMatchObject(shown)
})
