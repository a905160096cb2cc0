/*
 * Runs the record routes against a started service, as two users who send requests like the app
 * does. The tests share that service and what it has stored, so records of one test are still
 * there in the next. They therefore compare counts before and after, look at the first or last
 * rows, or search by title, and do not expect empty lists. Covered are saving and checking,
 * hiding, reading back, repeated saves, the order of lists, and the rights of a maker against a
 * stranger.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { OpenedRecord, RecordRow, SavedRecord } from '@/core/protocol/records'
import { buildReviewReport } from '@/rules/analysis/review-report'
import { startFen, startPosition } from '@/rules/position'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let owner: Client
let other: Client
beforeAll(async () => {
  service = await startService()
  owner = service.client()
  other = service.client()
  await owner.enterAs(1002)
  await other.enterAs(1003)
})
afterAll(() => service.close())

/**
 * Four words a move: digits, id, id of the move before, index. Moves 2 and 3 both follow move 1,
 * and 4 follows 3, so the longest line is 1, 3, 4. The note hangs on move 3.
 */
const tree = {
  // Two answers to the first move, the second of them longer.
  moves: ' 7747 1 0 0 1022 2 1 1 7062 3 1 1 7967 4 3 2', fen: startFen, newnotes: '[{"id":3,"note":"屏风马"}]', source: 'analyse', chessid: '',
}
/**
 * The facts are spread last, so they replace what the tree has under the same name.
 */
const save = (client: Client, facts: object = {}) => client.request<SavedRecord>('ws.wsHandler.saveChess', { ...tree, ...facts })
const open = (client: Client, chessid: number) => client.request<OpenedRecord>('ws.wsHandler.getChess', { chessid })
const made = async (client: Client, facts: object = {}) =>
  (await client.request<RecordRow[]>('ws.wsHandler.getSelfChesses', { page: 1, op: 'publish', ...facts })).data

it('keeps a game that can have been played, and no other', async () => {
  const game = {
    moves: ' 7747 1 0 0 7062 2 1 1', source: 'man_machine', newnotes: '[]', computer: 'black', level: 2, result: 2, reason: '我方认输',
  }
  // The two saves wait for each other, and nothing else is saved in between; only so are the ids
  // neighbours. The same game sent twice without an attempt makes two records.
  const [first, second] = [await save(owner, game), await save(owner, game)]
  expect([first.errno, second.data.chessid - first.data.chessid]).toEqual([0, 1])
  // In turn: a move from a square that is empty by then, an id that skips 2, no moves, an unknown
  // result, an unreadable position, and a side that does not exist.
  const broken = [{ moves: ' 7747 1 0 0 7747 2 1 1' }, { moves: ' 7747 1 0 0 7062 3 1 1' }, { moves: '' }, { result: 5 }, { fen: 'x' }, { computer: 'x' }]
  for (const facts of broken) expect(await save(owner, { ...game, ...facts })).toMatchObject({ errno: 40001 })
  // A played game cannot be edited, even by its player. The second move was written with index 1
  // and comes back with 2, because reading counts the index anew.
  expect((await open(owner, first.data.chessid)).data).toMatchObject({ canEdit: 0, chessdata: { reduid: 1002, source: 2, moves: [{ id: 1 }, { perid: 1, index: 2 }] } })
})

it('takes a game off the list of the player who wants that, and no other game', async () => {
  // Earlier tests have left games too, so only the difference counts. The search word is in none
  // of the titles given here; it has to match a player's name.
  const games = async () => (await owner.request<RecordRow[]>('ws.wsHandler.getSelfChesses', { infoUid: 1002, page: 1, title: '飞霜' })).data.length
  const { data: { chessid } } = await save(owner, { moves: ' 7747 1 0 0', source: 'man_machine', computer: 'black', result: 2, reason: '我方认输' })
  const hide = (client: Client) => client.api('do=chess&op=gongyy_chess_dele', { chessid: JSON.stringify([chessid]) })
  const before = await games()
  // The stranger gets no error, yet the owner's list stays as long as it was.
  expect([await hide(other), await games()]).toMatchObject([{ errno: 0 }, before])
  expect([await hide(owner), await games()]).toMatchObject([{ errno: 0 }, before - 1])
  // Hiding takes a game off the list only: the record itself can still be opened.
  expect(await open(owner, chessid)).toMatchObject({ errno: 0 })
})

it('gives back a game with variations and notes as it was saved', async () => {
  const { data: { chessid } } = await save(owner)
  const { data } = await open(owner, chessid)
  expect(data).toMatchObject({ canEdit: 1, iscollected: 0, title: '汉界飞霜创建的动态棋谱' })
  // The longest line has 3 plies, 12 digits, which makes 2 rounds. The written indexes 0, 1, 1, 2
  // come back as 1, 2, 2, 3.
  expect(data.chessdata).toMatchObject({
    fen: startFen, movesLength: 2, onlinesource: 7, source: 1, notes: [{ id: 3, note: '屏风马' }],
    moves: [
      { step: '7747', id: 1, perid: 0, index: 1 }, { step: '1022', id: 2, perid: 1, index: 2 },
      { step: '7062', id: 3, perid: 1, index: 2 }, { step: '7967', id: 4, perid: 3, index: 3 },
    ],
  })
  // The saved tree names no players, and empty names are left out, not sent as "".
  expect(data.chessdata).not.toHaveProperty('redname')
  // Whoever misses a mate and still wins is told so in the report, too.
  const missed = [29_997, 1790].map((score) => ({ position: startPosition, score, step: 'h2e2', tipsStep: [] }))
  // The report is built with the parameters that the service sent along with the record, so this
  // checks those parameters as well as the report.
  expect(buildReviewReport(missed, data.analyseParam).report.red.losekill).toBe(1)
  // In turn: a parent that does not exist, an id used twice, an id above the highest allowed, a
  // letter among the digits, and a move without a parent.
  for (const moves of [' 7747 1 5 0', ' 7747 1 0 0 7062 1 0 0', ' 7747 50000 0 0', ' 77x7 1 0 0', ' 7747 1']) {
    expect(await save(owner, { moves }), moves).toMatchObject({ errno: 40001 })
  }
})

it('makes one record of all tries to save a new one', async () => {
  const first = await save(owner, { attempt: 'a1' })
  // The second try answers the same id but brings other moves, and these win: one move is left of
  // the four.
  const again = await save(owner, { attempt: 'a1', moves: ' 7747 1 0 0' })
  // Attempts are told apart by maker, so the same word from another user makes a record of its
  // own.
  const foreign = await save(other, { attempt: 'a1' })
  expect(again.data).toEqual(first.data)
  expect(foreign.data).not.toEqual(first.data)
  expect((await open(owner, first.data.chessid)).data.chessdata.moves).toHaveLength(1)
})

it('lists what practice has left by itself below what the user has made', async () => {
  const { data: { chessid } } = await save(other, { source: 'create' })
  await save(other, { source: 'practice', title: '初识杀法·第 3 关' })
  await save(other, { source: 'practice' })
  const rows = await made(other)
  // The made record is the oldest of the three and still comes first; by id alone it would stand
  // below both practice records.
  expect(rows[0]).toMatchObject({ chessid })
  // Among themselves the practice records run from new to old, and one saved without a title gets
  // a default one.
  expect(rows.slice(-2)).toMatchObject([{ title: '练习存档' }, { title: '初识杀法·第 3 关' }])
})

it('lets its maker alone change and delete a record', async () => {
  const { data: { chessid } } = await save(owner, { source: 'create' })
  const tags = { chessid, title: '中炮对屏风马', redname: '甲', blackname: '乙', result: '1' }
  const change = (client: Client, route: string, body: object) => client.request(`ws.wsHandler.${route}`, body)
  // As long as the record is not shared, a stranger who opens it hears that it does not exist;
  // changing it is answered as forbidden.
  expect(await open(other, chessid)).toMatchObject({ errno: 40400 })
  expect(await save(other, { chessid })).toMatchObject({ errno: 40300 })
  expect(await change(other, 'editChess', tags)).toMatchObject({ errno: 40300 })
  expect(await change(other, 'deleteChess', { chessid })).toMatchObject({ errno: 40300 })

  expect(await change(owner, 'editChess', tags)).toMatchObject({ errno: 0 })
  expect((await save(owner, { chessid: String(chessid), moves: ' 7747 1 0 0' })).data.chessid).toBe(chessid)
  // The word is found in the middle of the title, the result sent as text comes back as a number,
  // and a single ply counts as one round.
  expect(await made(owner, { title: '屏风马' })).toMatchObject([{ chessid, title: '中炮对屏风马', redname: '甲', result: 1, movesLength: 1, onlinesource: 0 }])
  await change(owner, 'editChess', { ...tags, title: '' })
  // An empty title does not wipe the old one.
  expect((await made(owner))[0]).toMatchObject({ title: '中炮对屏风马' })

  // Sharing is what opens the record to others: the same request of the stranger that failed above
  // succeeds after it.
  await owner.request('game.gameHandler.getShare', { type: 'chess', chessid, platform: 'APP' })
  expect((await open(other, chessid)).data).toMatchObject({ canEdit: 0, title: '中炮对屏风马' })
  await other.request('game.gameHandler.userCollect', { chessid })
  const like = async (op: string, client = other) => (await client.api(`do=chess&op=chess_like_${op}`, { chessid: String(chessid) })).message
  // The calls run in the order of the list: no like yet, the click, the like seen by its giver,
  // one counted by the owner, who has given none himself.
  expect([await like('get'), await like('click'), await like('get'), await like('count', owner), await like('get', owner)]).toEqual(
    ['', { info: '点赞成功' }, { chessid }, 1, ''],
  )
  // A second click takes the like back.
  expect([await like('click'), await like('count')]).toEqual([{ info: '删除成功' }, 0])
  // The route takes a list of ids as well as a single one. The stranger's collected entry goes
  // with the record, through the trigger chess_gone.
  expect(await change(owner, 'deleteChess', { chessid: [chessid] })).toMatchObject({ errno: 0 })
  expect(await open(other, chessid)).toMatchObject({ errno: 40400 })
  expect((await other.request('ws.wsHandler.getCollects', { type: 'chess', catid: 0, page: 1 })).data).toEqual([])
})
