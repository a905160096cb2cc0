import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import type { Service } from '../service'

const day = 86_400
const signers = 24

/** Some of the others have been here every day for a while, until yesterday or today. */
export function seedSignIns({ accounts, clock, signIns }: Service): void {
  if (!accounts.find(crowd.first)) return
  const now = seconds(clock)
  for (let index = 0; index < signers; index++) {
    const last = index % 3 === 0 ? 0 : 1
    for (let back = 2 + ((index * 7) % 19); back >= last; back--) signIns.sign(crowd.first + index, now - back * day)
  }
}
