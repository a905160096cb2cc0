/*
 * Fills the accounts with a few fixed people and a generated crowd, the same names and uids on
 * each run. Tests sign in by these uids and mobiles, so changing one breaks them.
 */
import { seconds } from '../core/clock'
import type { Service } from '../service'
import { newAccount, type Account } from './account'

/** Fixed people, so that a check knows whom it signs in as. */
const people: readonly (Partial<Account> & { uid: number; nickname: string })[] = [
  { uid: 1001, nickname: '楚河渔翁', gender: 1, province: '北京市', city: '北京市', stage: 6 },
  { uid: 1002, nickname: '汉界飞霜', gender: 2, province: '上海市', city: '上海市', stage: 3 },
  { uid: 1003, nickname: '当头一炮', gender: 1, province: '广东省', city: '广州市' },
  { uid: 1004, nickname: '新来的棋友', province: '', city: '' },
  { uid: 1005, nickname: '林老师', gender: 1, province: '浙江省', city: '杭州市' },
  { uid: 1006, nickname: '待审的周老师', gender: 2, province: '四川省', city: '成都市' },
  { uid: 1007, nickname: '屏风马后卫', gender: 1, province: '广东省', city: '深圳市' },
  { uid: 1008, nickname: '打谱先生', gender: 1, province: '北京市', city: '北京市', stage: 2 },
  { uid: 1009, nickname: '游客1009', kind: 'yk' },
]

const places = [['北京市', '北京市'], ['上海市', '上海市'], ['广东省', '广州市'], ['浙江省', '杭州市'], ['四川省', '成都市']] as const
const beginnings = ['弈海', '河界', '车行', '炮镇', '马踏', '卒过', '仕护', '相守', '帅帐', '残局', '先手', '飞刀'] as const
const endings = ['老张', '小满', '听雨', '观澜', '青山'] as const

/** The many others: their uids follow on each other. */
export const crowd = { first: 1101, size: beginnings.length * endings.length }

/**
 * Uid 1001 gets the mobile 13800001001. The guest gets none and is reached through the device
 * identity instead. The people's own facts are spread last and win over these defaults.
 */
export function seedAccounts({ accounts, clock }: Service): void {
  const now = seconds(clock)
  for (const { uid, ...facts } of people) {
    const proof = facts.kind === 'yk' ? {} : { kind: 'mobile' as const, mobile: `1380000${uid}` }
    accounts.save(newAccount(uid, now, { ...proof, ...facts }))
  }
  accounts.addIdentity('device', 'seeded-guest-1009', 1009)

  for (let index = 0; index < crowd.size; index++) {
    const [province, city] = places[index % places.length]!
    // The beginning changes with each index, the ending after every 12, so all 60 names differ:
    // index 13 gives 河界小满, in 浙江省.
    const nickname = `${beginnings[index % beginnings.length]}${endings[Math.floor(index / beginnings.length)]}`
    // The time passed on falls by an hour for each index, from now for 1101 to 59 hours ago for
    // 1160.
    accounts.save(newAccount(crowd.first + index, now - index * 3600, { kind: 'mobile', nickname, province, city, gender: index % 3 === 0 ? 2 : 1 }))
  }
}
