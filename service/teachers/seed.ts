/*
 * Writes the starting data around teaching: applications that are accepted, waiting or refused,
 * one more identity for an account, and a teacher's incomes. It reads lessons and accounts, which
 * must be filled beforehand, and returns without writing when the people it needs are missing.
 * Times are counted back from the service's clock.
 */
import { seconds } from '../core/clock'
import type { Service } from '../service'
import type { IncomeSource } from './income'

const day = 86_400

/** What has come in for the one who teaches: fen, and how many days ago. */
const incomes: readonly [source: IncomeSource, num: number, back: number, remark: string][] = [
  ['orders', 4950, 40, '课程出售'], ['orders', 9950, 31, '课程出售'], ['vip', 9900, 26, '课程会员 年卡'], ['orders', 4950, 12, '课程出售'], ['vip', 29_900, 9, '课程会员 永久'],
  ['orders', 9950, 4, '课程出售'], ['cash', 30_000, 20, '线下集训 3 课时'], ['cash', 20_000, 6, '线上答疑 2 课时'], ['other', 12_850, 15, '第三方平台 上月结算'],
]

/** Some who teach, one who waits until somebody decides, and one who was refused. */
export function seedTeachers({ accounts, applications, clock, lessons, teacherIncome }: Service): void {
  const now = seconds(clock)
  if (!lessons.teacherOf(1005) || !accounts.find(1006) || !accounts.find(1007)) return
  const contact = { qq: '', qqgroup: '', code: '' }
  for (const { uid, name, about, photo } of lessons.teacherPage()) {
    // Applications are looked up by uid, so a teacher without one gets none.
    if (uid) applications.put({ uid, status: 1, at: now - 60 * day, name, about, photo, ...contact })
  }
  applications.put({
    uid: 1006, status: 2, at: now - day, name: '周老师', about: '业余棋手，教过两年少儿象棋，想开一门残局入门课。', photo: accounts.get(1006).avatar, ...contact,
  })
  applications.put({ uid: 1007, status: -1, at: now - 20 * day, name: '屏风马后卫', about: '喜欢下棋。', photo: accounts.get(1007).avatar, ...contact })
  accounts.addIdentity('weixin', 'seeded-wechat-1005', 1005)
  // An income 40 days back is dated 3,456,000 seconds before now.
  for (const [source, num, back, remark] of incomes) teacherIncome.add(1005, source, num, remark, { at: now - back * day })
}
