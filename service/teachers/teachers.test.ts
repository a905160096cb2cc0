/*
 * Runs the teachers' side from end to end over HTTP: applying to teach, earning and withdrawing
 * money, and writing practice positions. Each test starts a service of its own and signs in
 * several users, so that an action by one can be checked in what another is shown. Time and human
 * decisions are driven through the /dev routes, which makes the order of steps matter: a decision
 * or a move of the clock changes what the later checks expect.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { errnoBalanceShort, errnoListEnd, errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import type { LessonIncomeRow, TeacherApplyInit, TeacherCashRow, TeacherCenterInit, TeacherTestInit, TeacherTestRow, TestSectionChoice } from '@/core/protocol/teaching'
import type { ChapterRow } from '@/core/protocol/lessons'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

/**
 * A small inline image to upload; the service answers with an address of its own, which the first
 * test fetches and sends back.
 */
const pixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw=='

/**
 * Gives each user a separate client, so several can act on one service side by side.
 */
async function as(service: TestService, uid: number): Promise<Client> {
  const client = service.client()
  await client.signInAs(uid)
  return client
}

const teacherOf = async (client: Client) => (await client.api<TeacherCenterInit>('do=teachercenter&op=init')).data.teacher
const apply = (client: Client, fields: Record<string, string> = {}) =>
  client.api('do=applyteacher&op=postTeacher', { teacher: '新老师', teacherdes: '<b>教</b>残局', teacherphoto: pixel, ...fields })

it('takes an application that changed while it waited, also over a restart, and opens the desk', async () => {
  // The directory outlives the first service, so the second one starts from the same data.
  const dataDir = mkdtempSync(path.join(tmpdir(), 'teachers-'))
  const first = await startService({ dataDir })
  const before = await as(first, 1002)
  expect((await before.api<TeacherApplyInit>('do=applyteacher&op=init')).data).toEqual({ teacher_income: 50 })
  await apply(before)
  const photo = (await teacherOf(before))?.teacherphoto ?? ''
  // A photo address from elsewhere is refused, and the photo of the application sent before must
  // still be there afterwards.
  expect(await apply(before, { teacherphoto: 'https://elsewhere.example/me.png' })).toMatchObject({ errno: 40000 })
  expect((await fetch(photo)).status, 'what was refused changes nothing').toBe(200)
  await before.fetch('/dev/clock', { ms: 40_000 })
  // Sends back the service's own photo address, which is accepted where the foreign one wasn't.
  // The application is still waiting, so the new name replaces the old one.
  await apply(before, { teacher: '改名的老师', teacherphoto: photo })
  expect(await teacherOf(before)).toMatchObject({ id: 0, status: 2, teacher: '改名的老师', teacherdes: '<b>教</b>残局', teacherphoto: photo })
  await first.close()

  const service = await startService({ dataDir })
  onTestFinished(async () => {
    await service.close()
    rmSync(dataDir, { recursive: true })
  })
  const [client, waiting, refused] = [await as(service, 1002), await as(service, 1006), await as(service, 1007)]
  // Moving the clock on by 130 seconds is enough for user 1002 to be accepted without a call to
  // /dev/decide, while 1006 still waits below.
  await client.fetch('/dev/clock', { ms: 130_000 })
  const teacher = await teacherOf(client)
  expect(teacher).toMatchObject({ status: 1, teacher: '改名的老师' })
  expect((await client.api<{ teacherdes: string }>('do=teacher&op=init', { id: String(teacher?.id) })).data.teacherdes).toBe('<p>&lt;b&gt;教&lt;/b&gt;残局</p>')
  expect(await apply(client)).toMatchObject({ errno: 40000 })

  expect(await teacherOf(waiting), 'seeded: somebody has to decide').toMatchObject({ status: 2 })
  // A decision with accept 0 refuses, and the reply counts what was decided for this user: one
  // application and no withdrawal.
  expect(await client.fetch('/dev/decide', { uid: 1006, accept: 0 })).toMatchObject({ data: { applications: 1, withdrawals: 0 } })
  // A refusal is final, whether made just now or seeded: a new application fails and the status
  // stays -1.
  for (const one of [waiting, refused]) {
    expect(await apply(one)).toMatchObject({ errno: 40000 })
    expect(await teacherOf(one)).toMatchObject({ status: -1 })
  }
  expect(await waiting.api('do=teachercenter&op=getTestList')).toMatchObject({ errno: errnoNoRight })
})

it('gives teachers half of what is paid, and pays it out once', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const [teacher, buyer] = [await as(service, 1005), await as(service, 1002)]
  const center = async () => (await teacher.api<TeacherCenterInit>('do=teachercenter&op=init')).data
  const before = await center()
  await buyer.fetch('/dev/give', { uid: 1002, balance: 200_000 })

  const own = (await teacher.api<{ id: number; price: number }[]>('do=teacher&op=getLessonList', { id: String(before.teacher?.id) })).data
  const course = own.find(({ price }) => price > 1)
  const { data: { spec_list: [plan] } } = await buyer.api<{ spec_list: { spec_id: number; spec_price: number }[] }>('do=confirm&op=init', { id: String(course?.id) })
  const order = await buyer.api<{ orderid: string }>('do=confirm&op=addOrder', {
    id: String(course?.id), spec_id: String(plan?.spec_id), expected_price: String(plan?.spec_price), method: 'credit',
  })
  // Pays the same order twice. Both answers have errno 0, but the gain checked below leaves room
  // for one payment only.
  for (let times = 0; times < 2; times++) expect(await buyer.api('do=pay&op=credit2', { ordertype: 'lesson', orderid: order.data.orderid })).toMatchObject({ errno: 0 })
  const levels = (await buyer.api<{ level_list: { spec_list: { spec_id: number; spec_price: number }[] }[] }>('do=vip&op=init', { lesson_id: String(course?.id) })).data.level_list
  const membership = levels[0]?.spec_list[0]
  const vip = await buyer.api<{ orderid: string }>('do=vip&op=buyVip', { spec_id: String(membership?.spec_id), expected_price: String(membership?.spec_price) })
  await buyer.api('do=pay&op=credit2', { ordertype: 'vip', orderid: vip.data.orderid })
  const after = await center()
  // The two counts are to grow by one half each, and the unpaid income by both halves together.
  const gained = [after.lessoncount - before.lessoncount, after.vipcount - before.vipcount, (after.teacher?.nopay_lesson ?? 0) - (before.teacher?.nopay_lesson ?? 0)]
  const halves = [(plan?.spec_price ?? 0) / 2, (membership?.spec_price ?? 0) / 2]
  // These are differences of decimals, so they are compared to five places instead of exactly.
  expect(gained).toEqual([halves[0], halves[1], halves[0]! + halves[1]!].map((sum) => expect.closeTo(sum!, 5)))
  // The membership was paid last, yet the course's income heads this list.
  expect((await teacher.api<LessonIncomeRow[]>('do=income&op=getOrders')).data[0]).toMatchObject({ income_amount: halves[0] })

  const cash = (cash_num: string, attempt: string, fields = {}) => teacher.api('do=lessoncash&op=cash', { cash_way: '2', cash_num, pay_account: '', attempt, ...fields })
  const left = async () => (await center()).teacher?.nopay_cashnum
  expect(await left()).toBe(500)
  // These share attempt 'a', and a refusal must not use it up: the first withdrawal that goes
  // through below carries the same one. The negative sum and the exponent form give 40001, the
  // others 40000.
  const refusals = [await cash('9.99', 'a'), await cash('500.01', 'a'), await cash('-20', 'a'), await cash('1e2', 'a'), await cash('500.01', 'a', { cash_way: '3' })]
  expect(refusals.map(({ errno }) => errno)).toEqual([40000, 40000, 40001, 40001, 40000])
  // With an account given, the same sum gets as far as the balance: 500.01 is more than the 500
  // left.
  expect(await cash('500.01', 'a', { cash_way: '3', pay_account: 'lin@example.com' })).toMatchObject({ errno: errnoBalanceShort })
  // The two requests with attempt 'a' count as one withdrawal, and both get errno 0. That leaves
  // 500 - 300.5 = 199.5, too little for 'b'.
  const answers = await Promise.all([cash('300.5', 'a'), cash('300.5', 'a'), cash('300.5', 'b')])
  expect(answers.map(({ errno }) => errno)).toEqual([0, 0, errnoBalanceShort])
  expect([await left(), await buyer.api('do=lessoncash&op=cash', { cash_way: '2', cash_num: '10' })]).toEqual([199.5, expect.objectContaining({ errno: errnoNoRight })])

  const log = async () => (await teacher.api<TeacherCashRow[]>('do=income&op=getLessoncashlog')).data.map(({ statu, cash_num }) => [statu, cash_num])
  // Refusing the withdrawal gives the 300.5 back, which makes 500 again, and the log keeps the row
  // as returned.
  expect(await teacher.fetch('/dev/decide', { uid: 1005, accept: 0 })).toMatchObject({ data: { applications: 0, withdrawals: 1 } })
  expect([await left(), await log()]).toEqual([500, [['已退回', 300.5]]])
  await cash('20', 'c', { cash_way: '3', pay_account: 'lin@example.com' })
  // Without accept the decision is a yes: 500 - 20 leaves 480, and the newest row of the log, its
  // first, says paid.
  await teacher.fetch('/dev/decide', { uid: 1005 })
  await teacher.fetch('/dev/clock', { ms: 60_000 })
  expect([await left(), (await log())[0]]).toEqual([480, ['已打款', 20]])
  expect(await teacher.api('do=income&op=getCash', { page: '2' })).toMatchObject({ errno: errnoListEnd })
  expect(await teacher.api('do=commission&op=cashlog'), 'that is another purse').toMatchObject({ errno: errnoListEnd })
})

it('lets teachers write practice positions for their own courses, and shows learners the published ones', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const teacher = await as(service, 1005)
  const { data: { lessonList: [course] } } = await teacher.api<TeacherTestInit>('do=teachercenter&op=initTest')
  const lid = String(course?.lid)
  const { data: [section] } = await teacher.api<TestSectionChoice[]>('do=teachercenter&op=getSectionList', { lid })
  const post = (fields: Record<string, string> = {}) => teacher.api('do=teachercenter&op=postTest', {
    id: '', lid, sid: String(section?.sid), title: '车炮杀王', fen: '3k5/9/9/9/9/9/9/9/9/R3K4', status: '1', displayorder: '5', ...fields,
  })
  // Falls back to an empty list where the answer carries no data.
  const list = async (keyword = '') => (await teacher.api<TeacherTestRow[]>('do=teachercenter&op=getTestList', { keyword })).data ?? []
  // Looks with a new client that isn't signed in, so it finds what is open to everybody and not
  // what the teacher alone may see.
  const shown = async () => {
    const { data } = await service.client().api<ChapterRow[]>('do=lesson&op=getCatalogList', { id: lid })
    return data.flatMap((chapter) => chapter.section).filter(({ title }) => title === '车炮杀王').map(({ fen }) => fen)
  }

  // A course by somebody else, to show that a teacher can't add positions to it.
  const foreign = (await teacher.api<{ id: number; teacher: string }[]>('do=search&op=getLesson')).data.find(({ teacher: name }) => name !== '林知远')
  expect((await post({ lid: String(foreign?.id) })).errno).toBe(40000)
  expect((await post({ fen: '9/9' })).errno).toBe(40001)
  // Well formed but not allowed: the two kings face each other on an open file.
  expect((await post({ fen: '3k5/9/9/9/9/9/9/9/9/3K5 w' })).message).toBe('局面不合法')
  // The first answer was lost, and the position changed meanwhile.
  for (const displayorder of ['3', '5']) expect(await post({ status: '0', displayorder, attempt: 'a' })).toMatchObject({ errno: 0 })
  // One attempt sent twice with different content must leave a single draft, and the later
  // displayorder, 5, wins over 3.
  const [draft, ...others] = await list('车炮')
  expect([others, draft, await shown()]).toEqual([[], expect.objectContaining({ status: 0, displayorder: 5, stitle: section?.text, bookname: course?.text }), []])
  // Posting with an id changes that row in place, and the default status '1' publishes it.
  await post({ id: String(draft?.id) })
  // The teacher's row differs from the draft in its status alone, and learners now get the
  // position with the side to move added.
  expect([await list('车炮'), await shown()]).toEqual([[{ ...draft, status: 1 }], ['3k5/9/9/9/9/9/9/9/9/R3K4 w']])
  // The second deletion finds nothing, and the position is gone from the catalogue as well.
  const remove = () => teacher.api('do=teachercenter&op=deleteTest', { id: String(draft?.id) })
  expect([(await remove()).errno, (await remove()).errno, await shown()]).toEqual([0, errnoNotFound, []])
})
