/*
 * Plays comments, likes, replies and ratings through clients against one running service, as a
 * record's owner, a signed-in reader and a visitor. Each test on records makes its own, so their
 * comments don't mix. Notices belong to users, though, and gather over the tests: the first test
 * compares whole lists of them and has to stay first.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { InteractionRow } from '@/core/protocol/chat'
import type { CommentRow, Evaluations } from '@/core/protocol/comments'
import type { SavedRecord } from '@/core/protocol/records'
import { startFen } from '@/rules/position'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let maker: Client
let reader: Client
let visitor: Client
beforeAll(async () => {
  service = await startService()
  maker = service.client()
  reader = service.client()
  visitor = service.client()
  await maker.enterAs(1003)
  await reader.enterAs(1004)
})
afterAll(() => service.close())

/**
 * Saved by maker and not shared, so the reader is refused until sharedRecord has asked for a
 * share.
 */
async function newRecord(title: string): Promise<string> {
  const body = { moves: ' 7747 1 0 0', fen: startFen, newnotes: '[]', source: 'create', chessid: '' }
  const { data: { chessid } } = await maker.request<SavedRecord>('ws.wsHandler.saveChess', body)
  await maker.request('ws.wsHandler.editChess', { chessid, title, redname: '', blackname: '', result: '4' })
  return String(chessid)
}

async function sharedRecord(title: string): Promise<string> {
  const chessid = await newRecord(title)
  await maker.request('game.gameHandler.getShare', { type: 'chess', chessid, platform: 'APP' })
  return chessid
}

const ask = <T = null>(client: Client, op: string, fields: Record<string, string>) => client.api<T>(`do=comment&op=${op}`, fields)
const say = (client: Client, id: string, content: string, more: Record<string, string> = {}) =>
  ask(client, 'postComment', { id, type: '2', commentType: more.commentId ? 'reply' : 'comment', content, ...more })
const list = async (client: Client, id: string, more: Record<string, string> = {}) =>
  (await ask<CommentRow[]>(client, 'getCommentList', { lessonid: id, type: '2', page: '1', ...more })).data
const texts = (rows: readonly CommentRow[]) => rows.map(({ content }) => content)
const notices = async (client: Client, kind: 'Prize' | 'Comment') =>
  (await client.request<InteractionRow[]>(`game.gameHandler.get${kind}List`, { page: 1 })).data

it('brings a comment, its answers and its likes to those whom they concern', async () => {
  const id = await sharedRecord('妙手')
  await say(reader, id, '第一步就是当头炮')
  await say(reader, id, '  还有别的走法吗？ ')
  const [question, first] = await list(maker, id, { orderby: 'time' })
  expect(question).toMatchObject({ content: '还有别的走法吗？', replynum: 0, canDelete: 0, bookname: '妙手', addtime: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d$/) })
  const thread = { commentId: String(question?.id) }
  await say(maker, id, '飞相也行', thread)
  const [answer] = (await ask<CommentRow[]>(reader, 'getReplyList', { commentid: thread.commentId, page: '1' })).data
  // Names the answer within the thread, hence the answered nickname expected below is that of
  // maker.
  await say(reader, id, '谢谢', { ...thread, replyId: String(answer?.id) })
  expect((await ask<CommentRow>(reader, 'getComment', { commentid: thread.commentId })).data).toMatchObject({
    replynum: 2, canDelete: 1, reply: [{ content: '谢谢', answered: '当头一炮' }, { content: '飞相也行' }],
  })

  const like = { id, type: '2', commentType: 'comment', commentId: String(first?.id) }
  // Each call flips the like: on, off, on. The comment ends with one like.
  const likes = [await ask(maker, 'postPrize', like), await ask(maker, 'postPrize', like), await ask(maker, 'postPrize', like)]
  expect(likes.map(({ data }) => data)).toEqual([{ type: 1 }, { type: 0 }, { type: 1 }])
  // The default order puts likes first, so the older comment leads with 1 against 0.
  expect(texts(await list(visitor, id))).toEqual(['第一步就是当头炮', '还有别的走法吗？'])
  // The maker has written just a reply, and the count leaves replies out, so his own list is empty
  // and the total is 2, not 4.
  expect([await list(maker, id, { ismine: '1' }), (await ask(visitor, 'countComment', { id })).message]).toEqual([[], 2])

  // Array lengths must match as well, so a fourth notice would fail here. The reply reaches him as
  // author of what it answers, the others as owner of the record.
  expect(await notices(maker, 'Comment')).toMatchObject([
    { comment_type: 'reply', content: '谢谢', p_content: '飞相也行', commentid: question?.id, id: Number(id), type: 2, title: '妙手' },
    { comment_type: 'comment', content: '还有别的走法吗？', nickname: '新来的棋友' },
    { comment_type: 'comment', content: '第一步就是当头炮' },
  ])
  expect(await notices(reader, 'Comment')).toMatchObject([{ comment_type: 'reply', content: '飞相也行' }])
  // One notice, however often he changes his mind.
  expect(await notices(reader, 'Prize')).toMatchObject([{ content: '第一步就是当头炮', commentid: first?.id }])
})

it('keeps what is said of a record among those who may see it, and lets only its author take it back', async () => {
  const [secret, shared] = [await newRecord('秘谱'), await sharedRecord('名局')]
  expect([await say(reader, secret, '好'), await ask(reader, 'getCommentList', { lessonid: secret, type: '2', page: '1' })]).toMatchObject([{ errno: 40400 }, { errno: 40400 }])
  await say(maker, secret, '自己记一笔')
  const [note] = await list(maker, secret)
  // Names the shared record whichever comment is given, so that a note on the secret one is asked
  // for under the wrong record.
  const of = (id: number | undefined) => ({ id: shared, type: '2', commentType: 'comment', commentId: String(id) })
  // By the comment's id alone, or through a record that the reader may see: each way has to fail
  // like something that doesn't exist.
  const tries = [
    ask(reader, 'getComment', { commentid: String(note?.id) }), ask(reader, 'getReplyList', { commentid: String(note?.id), page: '1' }),
    ask(reader, 'postPrize', of(note?.id)), say(reader, shared, '借道', { commentId: String(note?.id) }),
  ]
  expect((await Promise.all(tries)).map(({ errno }) => errno)).toEqual([40400, 40400, 40400, 40400])

  await say(maker, shared, '请大家指教')
  const [comment] = await list(reader, shared)
  expect(await ask(reader, 'deleteComment', of(comment?.id))).toMatchObject({ errno: 40300 })
  await say(reader, shared, '学习了', { commentId: String(comment?.id) })
  expect(await ask(maker, 'deleteComment', of(comment?.id))).toMatchObject({ errno: 0 })
  // Deleting took the reply along. The record itself is still readable, and its empty list answers
  // errno 1, not 40400.
  expect(await ask(reader, 'getReplyList', { commentid: String(comment?.id), page: '1' })).toMatchObject({ errno: 40400 })
  expect(await ask(reader, 'getCommentList', { lessonid: shared, type: '2', page: '1' })).toMatchObject({ errno: 1, data: [] })
})

it('stores what was sent twice once, pictures as files, and nothing that nobody should read', async () => {
  const id = await sharedRecord('残局')
  const pixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
  // The same sendid makes the second call answer the comment already stored. The text may be empty
  // because there is a picture.
  for (let time = 0; time < 2; time++) await say(reader, id, '', { uploadFile: pixel, sendid: 'abc' })
  const rows = await list(reader, id)
  expect(rows).toMatchObject([{ content: '', images: expect.stringMatching(/^http.*\.gif$/) }])
  expect((await fetch(rows[0]!.images)).status).toBe(200)
  // A bad word split by a space, nothing but a blank, 501 characters where 500 are allowed, and
  // somebody not signed in.
  const refused = [await say(reader, id, '你这傻 逼'), await say(reader, id, ' '), await say(reader, id, '长'.repeat(501)), await say(visitor, id, '路过')]
  expect(refused.map(({ errno }) => errno)).toEqual([40000, 40000, 40000, 50001])
  // The stored file has to go with its comment, so its address answers 404 afterwards.
  await ask(reader, 'deleteComment', { id, type: '2', commentType: 'comment', commentId: String(rows[0]?.id) })
  expect((await fetch(rows[0]!.images)).status).toBe(404)
})

it('sums up what people think of a player', async () => {
  // Without ratings the average is null in SQL, and the score comes out as 0.
  const { data } = await visitor.api<Evaluations>('do=player&op=evaluateList', { playerid: '999999', page: '1' })
  expect(data).toEqual({ list: [], total: 0, score: 0, canEvaluate: 0, evaluated: 0 })
})
