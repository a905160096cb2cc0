/*
 * Serves somebody who applies to teach or teaches already: his application, his tasks, his income
 * and its withdrawal. What only a teacher may do goes through needTeacher(), which finds him by
 * the caller's uid and not by anything in the body. Building the operations also registers the
 * sharing of income for delivered orders. Money is reckoned in fen and turned into yuan as it
 * leaves.
 */
import { errnoNoRight, errnoNoWechatBecause } from '@/core/protocol/errno'
import type { PageQuery } from '@/core/protocol/page-query'
import type { FeeIncomeRow, LessonIncomeRow, OwnTeacher, TeacherCash, TeacherTestRow } from '@/core/protocol/teaching'
import { wholeAddress } from '../core/addresses'
import { minuteText } from '../core/clock'
import { badRequest, refuse } from '../core/refusal'
import type { Task, Teacher } from '../lessons/course'
import { fen, yuan } from '../purse/money'
import { teacherPurses, type TeacherPurse } from '../purse/purse'
import type { Operations, Service } from '../service'
import { withdrawalStates } from '../wallet/withdrawals'
import { flag, needed, page, text, uid as readId, whole, type Asked } from '../wire/input'
import { apiOps, say, type Call } from '../wire/registry'
import { incomePurses, teacherShare, type IncomeSource } from './income'
import { largestOrder } from './own-tasks'

const psize = 20
/**
 * Limits for text() and needed(); the one for `qq` serves the group's number too.
 */
const lengths = { name: 20, qq: 20, about: 500, title: 60, account: 64, keyword: 50 }
/** Of a picture as a data URL. */
const longestPicture = 6_000_000
/** In yuan; WeChat pays out no more at once. */
const least = 10
const wechatMost = 500
/**
 * The keys are the values that `cash_way` may have.
 */
const ways = { 2: 'wechat', 3: 'alipay' } as const
/**
 * Lets "12" and "12.5" through but not "-5", "1e3" or "12.345", so Number() gets a plain sum with
 * whole fen.
 */
const yuanText = /^\d{1,8}(\.\d{1,2})?$/

export function deskOperations(service: Service): Operations {
  const { accounts, applications, attempts, lessons, ownTasks, purchases, purse, teacherIncome, withdrawals } = service
  purchases.onDelivery((order) => teacherIncome.share(order))

  /** What he can withdraw, and what he has withdrawn. */
  function sumsOf(uid: number, name: TeacherPurse): { open: number; paid: number } {
    // One purse may have several sources, as teacher_lesson has orders and vip. What came in but
    // is no longer in the balance counts as paid: 5000 and 2000 fen earned with 3000 left show 30
    // yuan open and 40 paid.
    const sources = Object.entries(incomePurses).filter(([, one]) => one === name).map(([source]) => source)
    const open = purse.balance(uid, name)
    const earned = sources.reduce((sum, source) => sum + purse.gainedBy(uid, name, source), 0)
    return { open: yuan(open), paid: yuan(earned - open) }
  }

  // Meant to be spread into an answer: for somebody who never applied, `teacher` is missing
  // altogether. An applicant without a teacher's record gets the id 0.
  function profile({ uid, address }: Call): { teacher?: OwnTeacher } {
    const application = applications.get(uid)
    if (!application) return {}
    const { status, at, name, about, qq, qqgroup, code, photo } = application
    const [lesson, cash, other] = [sumsOf(uid, 'teacher_lesson'), sumsOf(uid, 'teacher_cash'), sumsOf(uid, 'teacher_other')]
    return {
      teacher: {
        id: lessons.teacherOf(uid)?.id ?? 0, uid, status, teacher: name, teacherdes: about, qq, qqgroup, weixin_qrcode: wholeAddress(code, address),
        teacherphoto: wholeAddress(photo, address), addtime: at, account: '', nopay_lesson: lesson.open, pay_lesson: lesson.paid,
        nopay_cashnum: cash.open, pay_cashnum: cash.paid, nopay_othernum: other.open, pay_othernum: other.paid,
      },
    }
  }

  // Goes by the teacher's record, not by the status of the application. Whatever follows can take
  // the result as the caller himself.
  function needTeacher(uid: number): Teacher {
    const teacher = lessons.teacherOf(uid)
    if (!teacher) throw refuse('您还不是讲师', errnoNoRight)
    return teacher
  }

  function incomeRows(uid: number, source: IncomeSource, body: Asked<PageQuery>) {
    const teacher = needTeacher(uid).name
    // People name the number when they ask about something.
    return purse.incomeBy(uid, incomePurses[source], source, page(body, psize)).map(({ id, num, remark = '', at }) => (
      { ordersn: String(id), teacher, remark, amount: yuan(num), addtime: at }
    ))
  }
  // The same rows as for fees, with `amount` renamed to what these lists call it.
  const lessonIncome = (uid: number, source: IncomeSource, body: Asked<PageQuery>): LessonIncomeRow[] =>
    incomeRows(uid, source, body).map(({ amount, ...row }) => ({ ...row, income_amount: amount }))
  const fees = (uid: number, source: IncomeSource, body: Asked<PageQuery>): FeeIncomeRow[] => incomeRows(uid, source, body)

  function withdraw(uid: number, name: TeacherPurse, body: Asked<TeacherCash>) {
    needTeacher(uid)
    // whole() keeps the number within 2 and 3; the comparison narrows it to a key of `ways` for
    // the type checker.
    const way = ways[whole(body.cash_way, { min: 2, max: 3 }) === 2 ? 2 : 3]
    const written = needed(body.cash_num, 12)
    if (!yuanText.test(written)) throw badRequest('请输入提现金额')
    // From here on the sums are compared in fen: "12.5" has become 1250.
    const num = fen(Number(written))
    const account = text(body.pay_account, lengths.account)
    // An attempt sent again gets the first answer back, so a lost reply doesn't lead to a second
    // withdrawal. The form of the sum is checked before this, the conditions for paying out inside
    // it.
    const answer = attempts.once(uid, body.attempt, () => {
      if (num < fen(least)) throw refuse(`最低提现额度为${least}元`)
      if (way === 'wechat' && num > fen(wechatMost)) throw refuse(`单笔提现金额不得超过${wechatMost}元`)
      if (way === 'wechat' && !accounts.identityOf(uid, 'weixin')) {
        throw refuse('当前账号还没有关联微信，暂时不能提现到微信钱包。请改用支付宝，或在「问题反馈」联系客服。', errnoNoWechatBecause)
      }
      if (way === 'alipay' && !account) throw refuse('请输入支付宝账号')
      // The account goes along only for Alipay; whatever was typed there for WeChat is dropped.
      withdrawals.ask(uid, { purse: name, way, num, ...(way === 'alipay' && { account }) })
      return `已申请提现 ${yuan(num)} 元`
    })
    return say(answer, null)
  }

  // Turns the stored `place` back into the order that the teacher entered: place 9 shows as 990. A
  // place beyond 999 shows as 0 rather than as a negative number.
  function taskRow({ id, title, isDraft, lesson, section, place, fen }: Task): TeacherTestRow {
    return {
      id, title, status: isDraft ? 0 : 1, stitle: lessons.needSection(lesson, section).title, displayorder: Math.max(0, largestOrder - place),
      bookname: lessons.need(lesson).bookname, fen,
    }
  }

  return {
    api: apiOps({
      'applyteacher/init': { who: 'user', run: (call) => ({ ...profile(call), teacher_income: teacherShare }) },
      'applyteacher/postTeacher': {
        who: 'user',
        fills: () => true,
        mostAnHour: 30,
        run({ uid }, body) {
          // Only the name and the description are demanded here; apply() itself insists on a
          // photo. The pictures may be data URLs or addresses of those kept, hence their long
          // limit.
          applications.apply(uid, {
            name: needed(body.teacher, lengths.name), about: needed(body.teacherdes, lengths.about), qq: text(body.qq, lengths.qq),
            qqgroup: text(body.qqgroup, lengths.qq), code: text(body.weixin_qrcode, longestPicture), photo: text(body.teacherphoto, longestPicture),
          })
          return null
        },
      },
      'teachercenter/init': {
        who: 'user',
        run(call) {
          const { nickname, avatar } = accounts.get(call.uid)
          // Doesn't refuse somebody without a teacher's record, unlike the other teachercenter
          // calls: he sees 0 courses.
          const own = lessons.teacherOf(call.uid)
          return {
            ...profile(call), member: { mc_nickname: nickname, nickname, avatar: wholeAddress(avatar, call.address) },
            mylessoncount: own ? lessons.ofTeacher(own.id).length : 0, lessoncount: yuan(teacherIncome.total(call.uid, 'orders')),
            vipcount: yuan(teacherIncome.total(call.uid, 'vip')),
          }
        },
      },
      'teachercenter/getTestList': {
        who: 'user',
        run: ({ uid }, body) => ownTasks.page(needTeacher(uid), text(body.keyword, lengths.keyword), page(body, psize)).map(taskRow),
      },
      'teachercenter/initTest': {
        who: 'user',
        run({ uid }, body) {
          const teacher = needTeacher(uid)
          const id = whole(body.id, { or: 0 })
          const lessonList = lessons.ofTeacher(teacher.id).map(({ id: lid, bookname }) => ({ lid, text: bookname }))
          // Without an id the form is for a new task and needs only the courses to choose from.
          // With one, ownTasks.need() refuses a task from somebody else's course.
          if (!id) return { lessonList }
          const task = ownTasks.need(teacher, id)
          return { test: { ...taskRow(task), lid: task.lesson, sid: task.section }, lessonList }
        },
      },
      'teachercenter/getSectionList': {
        who: 'user',
        run({ uid }, { lid }) {
          const { id, teacher } = lessons.need(readId(lid))
          // Another teacher's course gives an empty list, while somebody who is no teacher is
          // refused.
          if (teacher !== needTeacher(uid).id) return []
          const sections = lessons.sectionsOf(id)
          // Counts down so that the first section has the largest number: three sections get 3, 2
          // and 1. Beyond 999 sections the first ones share 999.
          return sections.map((section, index) => ({ sid: section.id, text: section.title, displayorder: Math.min(largestOrder, sections.length - index) }))
        },
      },
      'teachercenter/postTest': {
        who: 'user',
        mostAnHour: 200,
        run({ uid }, body) {
          const teacher = needTeacher(uid)
          // The position goes on as it was sent; save() reads and checks it.
          const draft = {
            id: whole(body.id, { or: 0 }), lesson: readId(body.lid), section: readId(body.sid), title: needed(body.title, lengths.title), position: body.fen,
            isPublished: flag(body.status) === 1, order: whole(body.displayorder, { max: largestOrder, or: 0 }),
          }
          // Who got no answer may have changed it before he asked again.
          const id = draft.id || Number(attempts.once(uid, body.attempt, () => String(ownTasks.save(teacher, draft))))
          // A new task is saved twice: inside once(), which ties its id to the attempt, and here
          // under that id. When the attempt comes again, once() only gives the id back and this
          // line writes the changed draft, so no second task appears. A draft with an id skips
          // once().
          ownTasks.save(teacher, { ...draft, id })
          return null
        },
      },
      'teachercenter/deleteTest': {
        who: 'user',
        run({ uid }, { id }) {
          ownTasks.remove(needTeacher(uid), readId(id))
          return null
        },
      },
      'income/getOrders': { who: 'user', run: ({ uid }, body) => lessonIncome(uid, 'orders', body) },
      'income/getVip': { who: 'user', run: ({ uid }, body) => lessonIncome(uid, 'vip', body) },
      'income/getCash': { who: 'user', run: ({ uid }, body) => fees(uid, 'cash', body) },
      'income/other': { who: 'user', run: ({ uid }, body) => fees(uid, 'other', body) },
      'income/getLessoncashlog': {
        who: 'user',
        // Lists the withdrawals from the teacher purses together and asks for no teacher's record.
        // `disposetime` stays empty until a withdrawal is done.
        run: ({ uid }, body) => withdrawals.page(uid, teacherPurses, page(body, psize)).map(({ id, status, done_at, num, at }) => (
          { id, statu: withdrawalStates[status], disposetime: done_at ? minuteText(done_at) : '', cash_num: yuan(num), addtime: at }
        )),
      },
      'lessoncash/display': { who: 'user', run: ({ uid }, body) => withdraw(uid, 'teacher_lesson', body) },
      'lessoncash/cash': { who: 'user', run: ({ uid }, body) => withdraw(uid, 'teacher_cash', body) },
      'lessoncash/other': { who: 'user', run: ({ uid }, body) => withdraw(uid, 'teacher_other', body) },
    }),
  }
}
