/*
 * Speaks to the service for teachers and would-be teachers, and turns its loosely typed answers
 * into records with fixed fields. A read passes the reply through `dataOf` or a list helper and
 * then through one of the row readers below, so numbers sent as text and absent fields are settled
 * before a caller sees them. The two init calls also pass through `unlessClosed` and `accessOf`,
 * which turn a refusal into flags instead of an error. Calls that submit, withdraw, save or delete
 * hand back the reply as it came. No state is kept between calls.
 */
import { isKeyOf, isPlainObject, numberOf, record, records, textOf, type FieldsOf } from '@/core/json'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type {
  NewTeacherTest, OwnTeacher, TeacherApplication, TeacherCash, TeacherCenterInit, TeacherTest, TeacherTestInit, TeacherTestRow,
} from '@/core/protocol/teaching'
import { cashWays, type CashWay } from '@/core/protocol/wallet'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { errorText } from '@/network/connection/net-log'
import { allRowsOf, apiLists } from '@/network/list-page'
import type { WalletFlow } from '@/network/wallet/wallet-api'
import { formatServiceTime } from '@/utils/dates'
import type { ListPage } from '@/utils/paged-list'
import { profileAvatar } from '@/utils/pictures/avatar'
import { resolveMediaUrl } from '@/utils/pictures/media-url'

/** What a teacher earns by; each is withdrawn apart. */
export type TeacherIncomeKind = 'lesson' | 'cash' | 'other'

/**
 * Follows from what `readProfile` returns, so a field added there is in the type at once.
 */
export type TeacherProfile = ReturnType<typeof readProfile>

/** Whether the service takes teachers at all, and knows the user. */
interface Access {
  /**
   * Both flags are guessed from the refusal's wording. A refusal that matches neither phrase
   * leaves both true, so `ok` has to be checked as well.
   */
  enabled: boolean
  loggedIn: boolean
  /** What the service says to a refusal. */
  message: string
}

/**
 * `teacher` is null on a refusal without data, but also on a success whose data names no teacher;
 * `ok` tells the two apart.
 */
export interface TeacherApplyState extends Access {
  ok: boolean
  teacher: TeacherProfile | null
  /** The share of a course's price that its teacher gets. */
  incomePercent: number
}

export interface TeacherCenter extends Access {
  ok: boolean
  teacher: TeacherProfile | null
  member: { nickname: string; avatar: string }
  myLessonCount: number
  lessonIncomeTotal: number
  vipIncomeTotal: number
}

export const teacherEntryClosedText = '系统没有开启讲师入驻'

/**
 * Maps each flow type to the op asked of "income". The keys are the type itself: a new entry
 * widens `TeacherFlowType` and passes `isTeacherFlowType` without another change.
 */
const incomeOps = { teacher_orders: 'getOrders', teacher_vip: 'getVip', teacher_cash: 'getCash', teacher_other: 'other', teacher_cashlog: 'getLessoncashlog' } as const
export type TeacherFlowType = keyof typeof incomeOps

/**
 * `satisfies` makes a kind without an op fail to compile, while `as const` keeps the exact op
 * names for `callApi`.
 */
const cashOps = { lesson: 'display', cash: 'cash', other: 'other' } as const satisfies Record<TeacherIncomeKind, string>

export function isTeacherFlowType(type: string): type is TeacherFlowType {
  return isKeyOf(incomeOps, type)
}

type DeskApi = ReturnType<typeof createDeskApi>

/** Everything that teachers do, and those who want to be one. */
export function createDeskApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)
  return {
    async fetchTeacherApplyInit(): Promise<TeacherApplyState> {
      // The promise goes in unawaited, because a page in place of data shows itself as a rejection
      // that `unlessClosed` has to catch.
      const reply = await unlessClosed(api.callApi('applyteacher', 'init'))
      const { teacher, teacher_income } = dataOf(reply)
      return { ...accessOf(reply), teacher: profileOf(teacher), incomePercent: amountOf(teacher_income) }
    },

    submitTeacherApplication: (application: TeacherApplication) => api.callApi('applyteacher', 'postTeacher', application),

    async fetchTeacherCenter(): Promise<TeacherCenter> {
      const reply = await unlessClosed(api.callApi('teachercenter', 'init'))
      return { ...accessOf(reply), ...readCenter(dataOf(reply)) }
    },

    // The type picks both the op and the reader: only "teacher_cashlog" rows are withdrawals and
    // come out negative, the others count as income.
    fetchTeacherIncomeList: (type: TeacherFlowType, page: number): Promise<ListPage<WalletFlow>> =>
      list('income', incomeOps[type], { page }, (row) => (type === 'teacher_cashlog' ? readWithdrawal(record(row)) : readIncome(record(row)))),

    /** Those that the service offers; WeChat while nobody can tell. */
    async fetchCashWays(): Promise<CashWay[]> {
      // A lost connection becomes null here, so that it ends like a refusal, with WeChat alone.
      const reply = await api.callApi('commission', 'getCashSetting').catch(() => null)
      if (!reply || !succeeded(reply)) return ['wechat']
      const offered: unknown = dataOf(reply).cash_way
      // Filters the app's own list, not the offered one, which drops unknown ways and keeps the
      // app's order: alipay, cheque, wechat gives wechat, alipay. A successful answer without a
      // list gives no way at all.
      return cashWays.filter((way) => Array.isArray(offered) && offered.includes(way))
    },

    withdrawIncome: (kind: TeacherIncomeKind, cash: TeacherCash) => api.callApi('lessoncash', cashOps[kind], cash),

    fetchTeacherTestPage: async (keyword: string, page: number) => {
      const { rows, finished } = await list('teachercenter', 'getTestList', { keyword, page }, readTestRow)
      // `finished` is settled before rows without a positive id are dropped, so a page can be
      // short or even empty while more pages follow.
      return { rows: rows.filter(({ id }) => id > 0), finished }
    },

    /** Without an id: for a new one. */
    async fetchTestEditInit(id?: number) {
      // An id of 0 counts as no id, too, and asks for a new test.
      const reply = await api.callApi('teachercenter', 'initTest', id ? { id } : {})
      const { test, lessonList } = dataOf(reply)
      const lessons = records<TeacherTestInit['lessonList'][0]>(lessonList).map(({ lid, text }) => ({ lid: numberOf(lid), text: textOf(text).trim() }))
      // `test` is null when none was sent or its id is empty, which is the case of a new test. A
      // refusal isn't thrown: the caller has to look at `ok` and `message`.
      return { ok: succeeded(reply), message: reply.message, test: isPlainObject(test) && test.id ? readTest(test) : null, lessons }
    },

    async fetchTestSections(lid: number) {
      return allRowsOf(await api.callApi('teachercenter', 'getSectionList', { lid })).map(({ sid, text, displayorder }) => (
        { sid: numberOf(sid), text: textOf(text).trim(), displayorder: numberOf(displayorder) }
      ))
    },

    saveTeacherTest: (test: NewTeacherTest) => api.callApi('teachercenter', 'postTest', test),

    deleteTeacherTest: (id: number) => api.callApi('teachercenter', 'deleteTest', { id }),
  }
}

/** A service without teachers answers with a page in place of data. */
async function unlessClosed<T>(answer: Promise<ResultRecord<T>>): Promise<ResultRecord<T | null>> {
  // The `await` has to stay: returning the bare promise would let its rejection pass by this
  // catch.
  try {
    return await answer
  } catch (error) {
    // Only texts that sound like failed JSON parsing, such as "invalid json" or "Unexpected
    // token", mean closed; a timeout is thrown on. The reply made here counts as refused, and its
    // message holds the very words by which `accessOf` sets `enabled` to false.
    if (/json|unexpected (token|end)/i.test(errorText(error))) return { errno: 1, message: teacherEntryClosedText, data: null }
    throw error
  }
}

/**
 * On success the message is emptied first, so both flags come out true whatever the service said.
 * Changing the two phrases, or `teacherEntryClosedText`, breaks this match.
 */
function accessOf(reply: ResultRecord): Access & { ok: boolean } {
  const ok = succeeded(reply)
  const message = ok ? '' : reply.message.trim()
  return { ok, enabled: !message.includes('没有开启'), loggedIn: !message.includes('没有用户信息'), message }
}

/** "1,234.50" is a number, too. */
function amountOf(value: unknown): number {
  return numberOf(textOf(value).replaceAll(',', ''))
}

/**
 * Rounds to whole fen before writing: 320.456 becomes 32045.6, then 32046, then "320.46". What
 * isn't a number is written as "0.00". Commas are not taken out here as in `amountOf`.
 */
export function formatYuanAmount(value: unknown): string {
  return (Math.round(numberOf(value) * 100) / 100).toFixed(2)
}

function profileOf(value: unknown): TeacherProfile | null {
  const row = record<OwnTeacher>(value)
  // Only when both id and uid are null or absent is there no teacher; an id of 0 still counts as
  // one.
  return (row.id ?? row.uid ?? null) === null ? null : readProfile(row)
}

function readProfile(row: FieldsOf<OwnTeacher>) {
  const text = (name: 'teacher' | 'teacherdes' | 'qq' | 'qqgroup') => textOf(row[name]).trim()
  // Codes other than 1, 2 and -1, and text that is no number, end as 0, so the type stays a union
  // of four values. "2" is read as 2.
  const status = Number(row.status)
  return {
    id: amountOf(row.id), uid: amountOf(row.uid), status: status === 1 || status === 2 || status === -1 ? status : 0 as const,
    name: text('teacher'), intro: text('teacherdes'), qq: text('qq'), qqgroup: text('qqgroup'), weixinQrcode: resolveMediaUrl(row.weixin_qrcode),
    photo: resolveMediaUrl(row.teacherphoto), addtime: amountOf(row.addtime),
    nopayLesson: amountOf(row.nopay_lesson), nopayCash: amountOf(row.nopay_cashnum), payCash: amountOf(row.pay_cashnum),
    nopayOther: amountOf(row.nopay_othernum), payOther: amountOf(row.pay_othernum),
  }
}

/**
 * The names on the left are the service's. For the nickname `mc_nickname` goes first, and a blank
 * one gives way to `nickname`.
 */
function readCenter({ teacher, member, mylessoncount, lessoncount, vipcount }: FieldsOf<TeacherCenterInit>) {
  const { mc_nickname, nickname, avatar } = record<TeacherCenterInit['member']>(member)
  return {
    teacher: profileOf(teacher), member: { nickname: textOf(mc_nickname).trim() || textOf(nickname).trim(), avatar: profileAvatar(avatar) },
    myLessonCount: amountOf(mylessoncount), lessonIncomeTotal: amountOf(lessoncount), vipIncomeTotal: amountOf(vipcount),
  }
}

/**
 * The title is the order number, else the teacher, else a plain word for income. `amount` counts
 * only where `income_amount` is null or absent, so an `income_amount` of 0 stays 0.
 */
function readIncome({ ordersn, teacher, remark, income_amount, amount, addtime }: FieldsOf<unknown>): WalletFlow {
  const number = textOf(ordersn).trim()
  return {
    title: number ? `编号：${number}` : textOf(teacher).trim() || '收入', subtitle: textOf(remark).trim(), num: amountOf(income_amount ?? amount),
    addtime: textOf(addtime).trim(),
  }
}

/**
 * Money going out is negated, so a `cash_num` of 20 shows as -20 beside the income rows. A blank
 * `statu` reads as waiting for payment, and the time is added only when there is one.
 */
function readWithdrawal({ id, statu, disposetime, cash_num, addtime }: FieldsOf<unknown>): WalletFlow {
  const done = formatServiceTime(textOf(disposetime).trim())
  return {
    title: `提现编号：${textOf(id)}`, subtitle: `状态：${textOf(statu).trim() || '待打款'}${done && ` · ${done}`}`, num: -amountOf(cash_num),
    addtime: textOf(addtime).trim(),
  }
}

export type TeacherTestItem = ReturnType<typeof readTestRow>
export type TeacherTestDraft = ReturnType<typeof readTest>
/**
 * This and the next type are taken from the methods' results, as those rows have no reader of
 * their own to name.
 */
export type TestLesson = Awaited<ReturnType<DeskApi['fetchTestEditInit']>>['lessons'][number]
export type TestSection = Awaited<ReturnType<DeskApi['fetchTestSections']>>[number]

/**
 * Shared by the list and by `readTest`. Only status 1 counts as published; `fen` stays text,
 * unlike the order and the id.
 */
function readTestRow({ id, title, status, stitle, displayorder, bookname, fen }: FieldsOf<TeacherTestRow>) {
  return {
    id: numberOf(id), title: textOf(title).trim(), published: Number(status) === 1, sectionTitle: textOf(stitle).trim(), displayorder: numberOf(displayorder),
    bookname: textOf(bookname).trim(), fen: textOf(fen).trim(),
  }
}

function readTest(row: FieldsOf<TeacherTest>) {
  return { ...readTestRow(row), lid: numberOf(row.lid), sid: numberOf(row.sid) }
}
