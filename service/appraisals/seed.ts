/*
 * Gives player 1 of the library five opinions, each from a different user of the crowd, if its
 * first user exists.
 */
import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import type { Service } from '../service'

const hour = 3600

const opinions: readonly [grade: number, content: string, reply: string][] = [
  [5, '布局功底深厚，每一盘都值得打谱', ''], [4, '中局算度惊人，残局偶尔手软', ''], [5, '跟着他的飞相局学会了等待', '感谢支持，新的对局会陆续收录'],
  [3, '棋风偏稳，看起来少了些火花', ''], [5, '少年时的偶像', ''],
]

/** What people think of the first player of the library. */
export function seedAppraisals({ accounts, appraisals, clock }: Service): void {
  if (!accounts.find(crowd.first)) return
  for (const [index, [grade, content, reply]] of opinions.entries()) {
    // The first is 5 * 30 = 150 hours old, the last 30. Times thus rise with the ids, by which
    // lists are sorted.
    const at = seconds(clock) - (opinions.length - index) * 30 * hour
    appraisals.add(crowd.first + index * 7, 'player', 1, { grade, content, reply }, at)
  }
}
