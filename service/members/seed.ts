/*
 * Fills a service with sample follows and reports through its own methods.
 */
import { crowd } from '../accounts/seed'
import type { Service } from '../service'

/** Enough for lists of more than one page; 1004 knows nobody. */
export function seedFollows({ follows }: Service): void {
  for (let index = 0; index < 24; index++) {
    // Of indexes 0 to 23, 16 follow 1001; the even ones, 12, are followed by him.
    if (index % 3 !== 0) follows.set(crowd.first + index, 1001, true)
    if (index % 2 === 0) follows.set(1001, crowd.first + index, true)
  }
  for (const [uid, target] of [[1001, 1008], [1001, 1002], [1002, 1001], [1003, 1001], [1002, 1003]] as const) follows.set(uid, target, true)
}

export function seedReports({ reports }: Service): void {
  reports.file(1001, 1120, 'cheat', '步步都和引擎一样')
  // Must come after its file, as settle changes only waiting reports.
  reports.settle(1001, 1120, 1, '经核查属实，已处理。')
  reports.file(1001, 1131, 'duan', '快输时断线')
  reports.settle(1001, 1131, 3, '对方当时确实掉线，未发现恶意。')
  reports.file(1001, 1140, 'nickname', '昵称不雅')
}
