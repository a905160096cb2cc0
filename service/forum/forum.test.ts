/*
 * Drives the forum through its web interface with two signed-in users and a visitor who isn't
 * signed in. Posts, comments, replies, likes and deletions go in as requests, and the lists are
 * read back to see that counts, order and pictures agree. One service with one store and clock is
 * shared by the tests, which therefore build on each other's posts and must keep their order.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PostCommentRow, PostReplyRow, PostRow } from '@/core/protocol/forum'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

/**
 * A real image, so that its address can be fetched later. Base64 has no `|`, which is what joins
 * several pictures in one field.
 */
const pixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

let service: TestService
let author: Client
let reader: Client
let visitor: Client
beforeAll(async () => {
  service = await startService()
  author = service.client()
  reader = service.client()
  visitor = service.client()
  await author.signInAs(1003)
  await reader.signInAs(1004)
})
afterAll(() => service.close())

const ask = <T = null>(client: Client, op: string, fields: Record<string, string> = {}) => client.api<T>(`do=tieba&op=${op}`, fields)
const write = (client: Client, posttitle: string, content: string, more: Record<string, string> = {}) =>
  ask(client, 'tieba_add', { posttitle, content: encodeURIComponent(content), ...more })
const list = async (client: Client, fields: Record<string, string>) => (await ask<PostRow[]>(client, 'tieba_list', { page: '1', ...fields })).data
/**
 * Skips the rows whose `position` is 1, which would otherwise come before the post just written.
 */
const newest = async (client: Client) => (await list(client, { tabid: '3', sort_id: '0' })).find(({ position }) => position !== 1)!
const say = (client: Client, post_id: number, content: string) =>
  ask<PostCommentRow>(client, 'comment_add', { post_id: String(post_id), content: encodeURIComponent(content) })
const answer = (client: Client, comment_id: number, content: string, more: Record<string, string> = {}) =>
  ask<PostReplyRow>(client, 'reply_add', { comment_id: String(comment_id), content: encodeURIComponent(content), ...more })
const texts = (rows: readonly { content: string }[]) => rows.map(({ content }) => decodeURIComponent(content))

it('gives a post back as it was written, and keeps one that was sent twice once', async () => {
  // The content holds a bare percent sign and a literal `%E4%BD%A0`. Decoding once too often would
  // fail on the first or turn the second into a character.
  const [title, content] = ['<script>alert(1)</script>', '胜率 100%，\n%E4%BD%A0 不是“你”，+ & # | 也不变 😀']
  const uploadFile = encodeURIComponent([pixel, pixel, pixel, pixel].join('|'))
  // Both sendings carry the same `attempt` and both succeed, yet the author's own list shows the
  // post once.
  for (let time = 0; time < 2; time++) expect(await write(author, title, content, { uploadFile, attempt: 'abc' })).toMatchObject({ errno: 0 })
  const post = await newest(reader)
  expect([decodeURIComponent(post.posttitle), decodeURIComponent(post.content), post.nickname, post.images.length]).toEqual([title, content, '当头一炮', 4])
  expect((await fetch(post.images[3]!)).status).toBe(200)
  expect((await list(author, { tabid: '4' })).filter(({ posttitle }) => decodeURIComponent(posttitle) === title)).toHaveLength(1)

  // In order: a title of four characters, blank content, a banned word split by a space, a
  // visitor, seven pictures, and content that isn't valid percent-encoding. The title of the other
  // five has six characters, so it isn't what gets them refused.
  const refused = [
    write(author, '四个字啊', '正文'), write(author, '标题有五个字', ' '), write(author, '标题有五个字', '傻 逼'), write(visitor, '标题有五个字', '正文'),
    write(author, '标题有五个字', '正文', { uploadFile: encodeURIComponent(Array(7).fill(pixel).join('|')) }),
    ask(author, 'tieba_add', { posttitle: '标题有五个字', content: '100%' }),
  ]
  expect((await Promise.all(refused)).map(({ errno }) => errno)).toEqual([40000, 40000, 40000, 50001, 40000, 40001])
})

it('keeps post, comments and replies in step through likes, answers and deletions', async () => {
  await write(author, '帖子也会消失吗', '看看删了以后还剩什么')
  const { id } = await newest(author)
  const { data: comment } = await say(reader, id, '100% 会')
  const { data: own } = await say(author, id, '我是楼主')
  const { data: reply } = await answer(author, comment.id, '真的？')
  // With a `pid` the reply answers another reply and names its writer; without one, `pid` is 0.
  // The list below has the newer reply first.
  expect((await answer(reader, comment.id, '真的', { pid: String(reply.id) })).data).toMatchObject({ pid: reply.id, answered: '当头一炮' })

  const comments = async (fields: Record<string, string>) => (await ask<PostCommentRow[]>(reader, 'comment_list', { post_id: String(id), page: '1', ...fields })).data
  expect(texts(await comments({ sort: 'asc' }))).toEqual(['100% 会', '我是楼主'])
  expect(texts(await comments({ sort: 'desc' }))).toEqual(['我是楼主', '100% 会'])
  // `owner` leaves the comments of the post's author, in either order.
  expect([texts(await comments({ owner: '1' })), texts(await comments({ owner: '1', sort: 'asc' }))]).toEqual([['我是楼主'], ['我是楼主']])
  expect((await comments({ sort: 'asc' }))[0]).toMatchObject({ reply: { count: 2, list: [{ answered: '当头一炮' }, { pid: 0 }] } })

  // A wish of 1 or 0 sets the like, so repeating it changes nothing; without a wish it flips. The
  // four calls on the post go on, on, off, on, which leaves one like.
  const like = async (type: string, of: number, wish?: string) => (await ask(reader, 'prize', { type, id: String(of), ...(wish && { like: wish }) })).data
  expect([await like('post', id, '1'), await like('post', id, '1'), await like('post', id), await like('post', id)]).toEqual([true, true, false, true])
  expect([await like('comment', own.id, '1'), await like('reply', reply.id, '1'), await like('reply', reply.id, '0')]).toEqual([true, true, false])
  const post = async () => (await ask<PostRow>(reader, 'tieba_get', { id: String(id) })).data
  // `replynum` counts the two comments, not the two replies beneath one of them.
  expect(await post()).toMatchObject({ prizenum: 1, islike: 1, replynum: 2 })

  const remove = (client: Client, type: string, of: number) => ask(client, 'dele', { type, id: String(of) })
  // The reader wrote neither the post nor this comment, so both deletions are refused and the
  // counts stay.
  expect([await remove(reader, 'post', id), await remove(reader, 'comment', own.id)]).toMatchObject([{ errno: 40300 }, { errno: 40300 }])
  await remove(reader, 'comment', comment.id)
  // The comment takes its replies along: their list is gone, and the post counts the one comment
  // left.
  expect([await post(), (await ask(reader, 'reply_list', { comment_id: String(comment.id), page: '1' })).errno]).toMatchObject([{ replynum: 1 }, 40400])
  await remove(author, 'comment', own.id)
  // With the last comment gone, the time of the last answer falls back to 0.
  expect(await post()).toMatchObject({ replynum: 0, replay_time: 0 })

  // A picture alone is enough for a comment. It is the reader's, yet its file must vanish when the
  // author deletes the post above it.
  const { data: pictured } = await ask<PostCommentRow>(reader, 'comment_add', { post_id: String(id), content: '', uploadFile: pixel })
  await remove(author, 'post', id)
  expect([(await ask(reader, 'tieba_get', { id: String(id) })).errno, (await fetch(pictured.images[0]!)).status]).toEqual([40400, 404])
})

it('shows posts by whom one follows, by favour, by age and by subject', async () => {
  const titles = (rows: readonly PostRow[]) => rows.map(({ posttitle }) => decodeURIComponent(posttitle))
  await write(reader, '刚写的帖子在前面', '今天的赛事')
  const recommended = await list(reader, { tabid: '2' })
  // The writer sees the fresh post in third place, behind the two that lead the list; the
  // visitor's third place below goes to another post.
  expect(titles(recommended).slice(0, 4)).toEqual(['新朋友报到：你是怎么爱上象棋的？', '求助的帖子怎么写，大家更愿意回？', '刚写的帖子在前面', '四个例胜残局，我实战只赢下了50%'])
  expect(titles(await list(visitor, { tabid: '2' }))[2]).toBe('四个例胜残局，我实战只赢下了50%')
  // Lists that depend on who asks are empty for a visitor, not refused.
  expect([await list(visitor, { tabid: '1' }), await list(visitor, { tabid: '4' })]).toEqual([[], []])
  expect(titles(await list(reader, { tabid: '4' }))).toEqual(['刚写的帖子在前面'])
  // No tag was sent with the post; its text speaks of 赛事, and tag 4 lists it.
  expect(titles(await list(reader, { tabid: '3', tagid: '4', sort_id: '0' }))).toEqual(['刚写的帖子在前面', '社区赛事归来，第一次拿到前三'])

  await say(reader, recommended.at(-1)!.id, '顶上来')
  // A new comment lifts the last recommended post to one of the three places after the leading
  // two.
  expect(titles(await list(reader, { tabid: '3', sort_id: '1' })).slice(2, 5)).toContain(titles(recommended).at(-1))

  // Moves the shared service's clock on by 40 days, so anything that counts on fresh posts has to
  // run before this.
  await visitor.fetch('/dev/clock', { ms: 40 * 86_400_000 })
  await write(author, '一个多月后的新帖', '大家还在吗')
  expect(titles(await list(visitor, { tabid: '2' })).slice(2, 4)).toEqual(['一个多月后的新帖', '四个例胜残局，我实战只赢下了50%'])
})
