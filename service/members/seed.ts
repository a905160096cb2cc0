import { crowd } from '../accounts/seed'
import type { Service } from '../service'

/** Enough for lists of more than one page; 1004 knows nobody. */
export function seedFollows({ follows }: Service): void {
  for (let index = 0; index < 24; index++) {
    if (index % 3 !== 0) follows.set(crowd.first + index, 1001, true)
    if (index % 2 === 0) follows.set(1001, crowd.first + index, true)
  }
  for (const [uid, target] of [[1001, 1008], [1001, 1002], [1002, 1001], [1003, 1001], [1002, 1003]] as const) follows.set(uid, target, true)
}
