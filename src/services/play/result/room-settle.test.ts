/*
 * Checks the result view for levels, friends' games and rated games, then one rated push from both
 * sides and from a watcher, then the stamps alone. The cases share one context, in which the user
 * is red, and one builder of end pushes, so a row states only what differs.
 */
import { describe, expect, it } from 'vitest'
import type { GameEndPush } from '@/core/protocol/room'
import { resultKindForViewer } from './game-result'
import { buildRoomSettleView, type SettleContext } from './room-settle'

const player = (nickname: string) => ({ nickname, rankText: '业一' })
/**
 * 37 plies give the 19 rounds in the lines below. Month 5 is June, as months count from 0.
 */
const context: SettleContext = {
  mySide: 'red', isSpectator: false, movesIndex: 37, me: player('甲'), opponent: player('乙'), now: new Date(2026, 5, 3, 8, 5),
}

/**
 * 0 steps and empty nicknames make the view fall back to the count and the names of the context.
 */
function ended(gameOver: GameEndPush['gameOver'], data: Partial<GameEndPush['plenk_game_end_data']> = {}): GameEndPush {
  const nobody = { nickname: '', avatar: '' }
  return { gameOver, steps: 0, players: [nobody, nobody], plenk_game_end_data: { chessid: 7, time: '', nextNum: 4, ...data } }
}

// The user is 甲 in every row. As black he still stands first in a level's line, but second in a
// friend's game, whose line starts with red.
it.each<[string, GameEndPush, Partial<SettleContext>, Parameters<typeof buildRoomSettleView>[2], object]>([
  ['a passed level', ended({ result: 1, reason: '绝杀' }), {}, 'guanka', {
    tipKind: 'gameCheckmate', nextNum: 4,
    settle: { resultKind: 'sheng', resultLine: '甲 先胜 乙', subline: 'AI博弈，共19回合，绝杀', rematchKind: 'continue', timeLine: null },
  }],
  ['the last level, lost as black', ended({ result: 1, reason: '' }, { nextNum: -1, chessid: 0 }), { mySide: 'black' }, 'guanka', {
    tipKind: 'gameLose', nextNum: -1,
    settle: { resultKind: 'fu', resultLine: '甲 后负 乙', rematchKind: 'close', reviewable: false, me: { pieceGlyph: '将', avClass: 'black' } },
  }],
  ['a friend’s game, told from red', ended({ result: 2, reason: '超时' }), { mySide: 'black' }, 'hydz', {
    nextNum: null, settle: { resultKind: 'sheng', resultLine: '乙 先负 甲', timeLine: '弈于6月3日 08:05', rematchKind: 'again' },
  }],
  ['a club’s game that is watched', ended({ result: 2, reason: '认输' }, { time: '昨天' }), { mySide: null, isSpectator: true }, 'hydz', {
    settle: { resultKind: 'sheng', subline: '黑方胜 · 棋社私人房，共19回合，认输', timeLine: '弈于昨天' },
  }],
  ['a rated draw', ended({ result: 3, reason: '双方同意和棋' }), {}, 'qlcp', {
    settle: { resultKind: 'he', subline: '棋力测评共 19 回合，双方同意和棋，6月3日 08:05', ratingText: '—', scoreText: '—', bar: null, upgrade: null, radar: null, brief: false, copper: null },
  }],
])('tells %s', (_name, end, change, mode, view) => {
  // Only the fields named in a row are compared. Every row passes the club flag, though just the
  // friends' mode reads it.
  expect(buildRoomSettleView(end, { ...context, ...change }, mode, true)).toMatchObject(view)
})

describe('a rated game', () => {
  const both = <T>(red: T, black: T) => ({ red, black })
  // Halfway from 1500 to 1600, so black's bar stands at 50%. Red's copy below sets `total` to
  // 1500, which leaves no range and therefore no bar.
  const standing = { orange: 1550, now: 1500, total: 1600, strengthname: '业二', nextName: '业三' }
  // Black keeps 80.6 in `kaiju_fen` and red gets 40. Black's view expects 80 under `redKaijuFen`,
  // so that field carries the viewer's own number, not red's.
  const report = { kaiju_fen: 80.6, middle_fen: 70, can_fen: 100, j_s_z: 60 }
  const place = { message: '北京市', num: 12 }
  const end = ended({ result: 2, reason: '绝杀' }, {
    fen: both({ ...standing, total: 1500 }, standing),
    changeNum: both(-12, 12),
    upgrade: both({ isupgrade: 0 }, { isupgrade: 1, strengthname: '业二', strength: place, exceed: { message: '超过', num: '82%' }, city: place, country: place }),
    report: both({ ...report, kaiju_fen: 40 }, report),
    copper: both({ gain: 0, multiple: 0, capped: 0 }, { gain: 36, multiple: 2, capped: 1 }),
  })

  it('shows each his own numbers', () => {
    expect(buildRoomSettleView(end, { ...context, mySide: 'black' }, 'qlcp').settle).toMatchObject({
      ratingText: '1550', scoreText: '+12',
      bar: { leftName: '业二', nextName: '业三', rating: 1550, goal: 1600, pct: '50%' },
      me: { nickname: '甲', rankText: '业二' },
      upgrade: { strengthName: '业二', fromName: '业一', exceed: { message: '超过', num: '82%' }, city: { num: '12' }, province: null },
      radar: { redKaijuFen: 80, blackKaijuFen: 40, canFen: 100, canFenS: '-', jszS: '60' },
      copper: { gain: 36, multiple: 2, capped: true, chessid: 7 },
    })
    // The same push from red's side: `isupgrade` 0 gives no upgrade, and a `multiple` of 0 comes
    // out as 1.
    expect(buildRoomSettleView(end, context, 'qlcp').settle).toMatchObject({ scoreText: '-12', bar: null, upgrade: null, copper: { gain: 0, multiple: 1 } })
  })

  it('shows red’s numbers to whoever watches, and no coins', () => {
    const watching = { ...context, mySide: null, isSpectator: true }
    expect(buildRoomSettleView(end, watching, 'qlcp').settle).toMatchObject({ scoreText: '-12', copper: null, subline: '黑方胜 · 共 19 回合，绝杀' })
  })
})

it('stamps a game as its viewer sees it', () => {
  const viewers = [{ mySide: 'red', isSpectator: false }, { mySide: 'black', isSpectator: false }, { mySide: null, isSpectator: true }] as const
  // One text for each result, with the viewers in the order red, black, watcher.
  const stamps = [1, 2, 3].map((result) => viewers.map((viewer) => resultKindForViewer(result, viewer)).join(' '))
  expect(stamps).toEqual(['sheng fu sheng', 'fu sheng sheng', 'he he he'])
})
