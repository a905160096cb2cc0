/*
 * Feeds small raw games through the row builders and compares the parts of each row that a list
 * shows. One base game without result, event or date is spread into most cases, so each case names
 * just the fields that decide it. The same rows then go on into recordRowTitle, which puts them in
 * two lines.
 */
import { expect, it } from 'vitest'
import { collectedRecordRowVm, lookOf, matchRecordRowVm, playerSideRowVm, recentGameRowVm, recordRoundCount, recordRowTitle } from './record-row'

const game = { chessid: 12, title: '联赛', redname: '楚河', blackname: '汉界', blackrank: '大师', reduid: 1002, roomType: 'hydz', movesLength: 40 }

it.each([
  [1, ['先胜', 'row-win'], ['后负', 'row-loss']],
  [2, ['先负', 'row-loss'], ['后胜', 'row-win']],
  [3, ['先和', 'row-draw'], ['后和', 'row-draw']],
  [0, ['—', ''], ['—', '']],
])('tells result %i as red and as black see it', (result, asRed, asBlack) => {
  const [red, black] = [matchRecordRowVm({ ...game, result }), playerSideRowVm({ ...game, result }, false)]
  expect([red.leftName, black.leftName, black.leftRank]).toEqual(['楚河', '汉界', '大师'])
  expect([[red.res, red.resClass], [black.res, black.resClass]]).toEqual([asRed, asBlack])
})

it('calls a game after its event, and one of the user’s own after its kind', () => {
  // An empty eventName still wins over the title, because ?? passes on for null and undefined
  // alone; the blank then becomes 对局.
  expect(matchRecordRowVm({ ...game, eventName: '' }).title).toBe('对局')
  expect(recentGameRowVm({ ...game, result: 1 }, '1002')).toMatchObject({ title: '好友对战', res: '先胜' })
  expect(recentGameRowVm({ ...game, eventID: 5, eventName: '杯赛' }, '1001').title).toBe('杯赛')
})

it.each([
  [{ onlinesource: 8 }, { rowType: 'chess', title: '联赛', chessName: '联赛', leftName: '' }],
  [{ onlinesource: '0', eventName: '', title: ' ' }, { rowType: 'chess', title: '棋谱', chessName: '—' }],
  [{ onlinesource: 10 }, { rowType: 'chess' }],
  [{ onlinesource: 6 }, { rowType: 'match', title: '联赛', chessName: '', leftName: '楚河' }],
  [{}, { rowType: 'match' }],
])('tells a record that somebody made from a game: %o', (facts, row) => {
  // The text '0' counts as a source, while a game without onlinesource stays a match. A blank
  // title is trimmed away, which leaves — for the name.
  expect(collectedRecordRowVm({ ...game, ...facts })).toMatchObject(row)
})

it('says in two lines what is known', () => {
  expect(recordRowTitle(collectedRecordRowVm({ onlinesource: 7, title: '中炮', eventName: '杯赛', movesLength: 3 }))).toEqual({ title: '中炮', sub: '杯赛 · 3回合' })
  expect(recordRowTitle(matchRecordRowVm({ ...game, result: 1, chesstime: 0 }))).toEqual({ title: '楚河 先胜 汉界', sub: '联赛 · 40回合' })
  expect(recordRowTitle(matchRecordRowVm({}))).toEqual({ title: '对局', sub: '' })
})

it('counts rounds', () => {
  const words = (count: number) => Array.from({ length: count }, () => 'x').join(' ')
  // A list rounds up and a text rounds down: 3 listed moves make 2 rounds, but 12 words are 3
  // moves and make 1.
  expect([[1, 2, 3], words(12), words(16), ''].map(recordRoundCount)).toEqual([2, 1, 2, 0])
})

it.each([
  ['a move on the river', '2bakab2/9/2n1c1n2/p1p1R3p/6p2/2P6/P3P1P1P/2N1C1N2/4A4/2BAK1B2 b', '2625', { x: 3, y: 7 }],
  ['an ending', '3k5/9/9/9/9/9/9/9/4A4/4KA3 b', '0000', { x: 4, y: 8 }],
])('knows a record by a few pieces near its end, away from the letters of the river: %s', (_name, lastfen, laststep, at) => {
  // The first move ends at x 2, y 5. Around (2, 7) stands one piece, around (3, 7) four, so the
  // place a little farther off wins. In the ending just (4, 8) and (5, 8) have three pieces around
  // them, and (4, 8) is nearer to (0, 0).
  expect(lookOf({ lastfen, laststep })).toEqual({ fen: lastfen, at })
})
