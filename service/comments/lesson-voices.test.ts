/*
 * Runs the lesson, appraisal and comment operations through the registry against one service that
 * is opened once for all tests. The tests build on each other and need their order: the rating
 * stored by the first is the one the second answers, and comments pile up on the same lesson.
 * Direct calls to the service only prepare data or look up ids; what is checked are the answers a
 * client would get.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ApiName, ApiOps } from '@/core/protocol/api-ops'
import type { ResultRecord } from '@/core/protocol/result'
import { appraisalOperations } from '../appraisals/ops'
import { lessonOperations } from '../lessons/ops'
import { openInside, type Inside } from '../testing/inside'
import { commentOperations } from './ops'

/**
 * The owner gets the lesson below, the teacher is tied to it by account, and the stranger has
 * neither. Where a test passes uid 0, it means a visitor who isn't logged in.
 */
const [owner, teacher, stranger] = [1003, 1005, 1004] as const
const lesson = 900

let inside: Inside
beforeAll(() => {
  // Only these three groups of operations are registered, so a test that asks for another name has
  // to add its group here.
  inside = openInside((service) => ({ api: { ...lessonOperations(service).api, ...appraisalOperations(service).api, ...commentOperations(service).api } }))
  const { lessons, possessions } = inside.service
  lessons.putTeacher({ id: 90, uid: teacher, name: '林老师', title: '', photo: '', about: '' })
  lessons.add({
    id: lesson, teacher: 90, at: 1, bookname: '中炮入门', images: '/x.png', plans: [{ id: 9001, price: 30, days: -1, isDefault: true }], marketprice: 0,
    categories: [], difficulty: 1, strength: '', descript: '', notice: '', levels: [], integral: 0, chapters: [],
  }, [], [])
  possessions.give(owner, 'lesson', lesson, { until: 0, orderid: '' })
})
afterAll(() => inside.close())

/**
 * Answers as the registry gives them, refusals included: a refused call resolves with an errno and
 * does not throw. The address is what picture paths are completed with.
 */
const ask = <Name extends ApiName>(uid: number, name: Name, body: ApiOps[Name]['req']): Promise<ResultRecord> =>
  inside.registry.answer(name, { uid, login: null, address: 'http://here' }, { ...body })
const errnos = async (answers: Promise<ResultRecord>[]) => (await Promise.all(answers)).map(({ errno }) => errno)

it('lets whoever has bought a lesson rate it once', async () => {
  const canEvaluate = async () => Promise.all([owner, teacher, stranger, 0].map(async (uid) => (await ask(uid, 'lesson/init', { id: lesson })).data))
  // Only the buyer who has not rated yet may do so; teaching the lesson gives no right to rate it.
  expect(await canEvaluate()).toMatchObject([1, 0, 0, 0].map((may) => ({ canEvaluate: may })))
  // The price comes from the default plan and not from marketprice, which is 0.
  expect(await ask(owner, 'evaluate/init', { lessonid: lesson })).toMatchObject({ errno: 0, data: { bookname: '中炮入门', images: 'http://here/x.png', price: 30 } })
  // The blanks around the text are there on purpose: the next test expects the content without
  // them.
  const rating = { lessonid: lesson, grade: 4, content: ' 讲得透 ' }
  expect(await errnos([teacher, stranger].flatMap((uid) => [ask(uid, 'evaluate/init', rating), ask(uid, 'evaluate/submit', rating)]))).toEqual([40300, 40300, 40300, 40300])

  // The answer to the first one was lost.
  const tries = [{ ...rating, grade: 6 }, rating, rating, { ...rating, grade: 1 }].map((one) => ask(owner, 'evaluate/submit', one))
  // Grade 6 is out of range. The first valid rating is stored, its exact repeat counts as success
  // so that a client can send again, and a repeat with another grade is refused.
  expect((await errnos(tries)).map((errno) => errno === 0)).toEqual([false, true, true, false])
  expect((await canEvaluate())[0]).toMatchObject({ canEvaluate: 0, evaluate_total: 1 })
  // Once the rating exists, even opening the form is refused.
  expect((await ask(owner, 'evaluate/init', { lessonid: lesson })).errno).not.toBe(0)
})

it('keeps the answers to evaluations for the one who teaches', async () => {
  const rows = async () => (await ask(stranger, 'lesson/getEvaluateList', { id: lesson, page: 1 })).data
  const { appraisals, lessons } = inside.service
  // The second row is a rating of player 1 that the test data already holds; it serves as an id
  // that exists but belongs to another subject.
  const [row, other] = [appraisals.page('lesson', lesson, { limit: 1, offset: 0 })[0]!, appraisals.page('player', 1, { limit: 1, offset: 0 })[0]!]
  const reply = { lessonid: lesson, id: row.id, reply: '谢谢' }
  // Whoever doesn't teach the lesson gets 40300, even the author of the rating. The teacher gets
  // 40400 for a rating that isn't of this lesson.
  expect(await errnos([ask(owner, 'evaluate/reply', reply), ask(teacher, 'evaluate/reply', { ...reply, id: other.id }), ask(teacher, 'evaluate/reply', reply)])).toEqual([40300, 40400, 0])
  expect(await rows()).toMatchObject([{ uid: owner, grade: 4, content: '讲得透', reply: '谢谢' }])
  expect((await ask(0, 'teacher/getEvaluateList', { id: lessons.need(lesson).teacher, page: 1 })).data).toMatchObject([{ lessonid: lesson, bookname: '中炮入门', reply: '谢谢' }])
  // Takes away the reply alone; the rating is still listed afterwards.
  await ask(teacher, 'evaluate/delete', reply)
  expect(await rows()).toMatchObject([{ reply: '' }])
  // A page past the end answers errno 1 with an empty list.
  expect(await ask(stranger, 'lesson/getEvaluateList', { id: lesson, page: 2 })).toMatchObject({ errno: 1, data: [] })
})

it('shows what the teacher says below a comment, however much is said after it', async () => {
  // A commentId turns the call into a reply in that comment's thread; without one it starts a
  // thread.
  const say = (uid: number, content: string, commentId?: number) =>
    ask(uid, 'comment/postComment', { id: lesson, commentType: commentId ? 'reply' : 'comment', content, commentId })
  const list = async () => (await ask(0, 'comment/getCommentList', { lessonid: lesson, page: 1 })).data
  await say(stranger, '要先会什么？')
  const [question] = inside.service.comments.page(0, { kind: 'lesson', ref: lesson }, { limit: 1, offset: 0 })
  await say(teacher, '会走子就行', question?.id)
  expect(await list()).toMatchObject([{ bookname: '中炮入门', replynum: 1, reply: [{ teachername: '林老师', content: '会走子就行' }] }])
  // Sent one after the other, because the order of the replies is checked next.
  for (const content of ['谢谢', '明白了']) await say(owner, content, question?.id)
  // The preview holds just the two newest replies, newest first. The teacher's words have dropped
  // out of it, so they must come in teacherreply.
  expect(await list()).toMatchObject([{ teacherreply: '会走子就行', reply: [{ content: '明白了' }, { content: '谢谢' }] }])
})

it('lets the teacher of a lesson take away what others say of it, and nobody else', async () => {
  const { comments } = inside.service
  const about = { kind: 'lesson', ref: lesson } as const
  await ask(stranger, 'comment/postComment', { id: lesson, commentType: 'comment', content: '加我领资料' })
  // The newest comment comes first, so a limit of 1 finds this one and not the question from the
  // test before.
  const [spam] = comments.page(0, about, { limit: 1, offset: 0 })
  const mayDelete = async (uid: number) => (await ask(uid, 'comment/getComment', { commentid: spam!.id })).data
  // Having bought the lesson gives no right to delete; canDelete must agree with what
  // deleteComment answers below.
  expect(await Promise.all([0, owner, teacher].map(mayDelete))).toMatchObject([{ canDelete: 0 }, { canDelete: 0 }, { canDelete: 1 }])
  const removal = { id: lesson, commentType: 'comment', commentId: spam!.id } as const
  expect(await errnos([ask(owner, 'comment/deleteComment', removal), ask(teacher, 'comment/deleteComment', removal)])).toEqual([40300, 0])
})

it('lets everybody rate a player, and whoever has had a membership that', async () => {
  const { courseLevels, orders } = inside.service
  const level_id = courseLevels.add({ level_name: '开局会员', images: '', buyimages: '', headimg: '', teachername: '', description: { xue: '', xi: '', lian: '', chai: '' } })
  const rating = { grade: 5, content: '' }
  const sums = async (uid: number) =>
    (await Promise.all([ask(uid, 'vip/evaluateList', { level_id, page: 1 }), ask(uid, 'player/evaluateList', { playerid: 1, page: 1 })])).map(({ data }) => data)
  expect(await sums(0)).toMatchObject([{ canEvaluate: 0 }, { canEvaluate: 0 }])
  // Without a membership the owner may rate the player but not the level, and submitting directly
  // is refused as well.
  expect([await sums(owner), await errnos([ask(owner, 'vip/evaluateSubmit', { level_id, ...rating })])]).toMatchObject([[{ canEvaluate: 0 }, { canEvaluate: 1 }], [40300]])
  orders.extend(owner, level_id, 30)
  // The forms are asked for ahead of the submissions, while nothing is rated yet. The unknown
  // player gives 40400.
  expect(await errnos([
    ask(owner, 'vip/evaluateInit', { level_id }), ask(owner, 'vip/evaluateSubmit', { level_id, ...rating }),
    ask(owner, 'player/evaluateInit', { playerid: 1 }), ask(owner, 'player/evaluateSubmit', { playerid: 1, ...rating }),
    ask(owner, 'player/evaluateInit', { playerid: 999_999 }),
  ])).toEqual([0, 0, 0, 0, 40400])
  // Player 1 had five ratings before, so this one makes six; the new level has this one alone.
  expect(await sums(owner)).toMatchObject([{ total: 1, score: 1, canEvaluate: 0, evaluated: 1 }, { total: 6, canEvaluate: 0, evaluated: 1 }])
})
