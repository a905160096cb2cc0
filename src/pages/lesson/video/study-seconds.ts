import { numberOf } from '@/core/json'
import { stored } from '@/utils/stored'

/** What the user has watched without a network, in seconds. */
const pending = stored('lesson:studypending', { read: (value) => Math.max(0, Math.trunc(numberOf(value))), write: String })

export function addPendingStudySeconds(seconds: number): void {
  const whole = Math.trunc(seconds)
  if (whole > 0) pending.write(pending.read() + whole)
}

export function takePendingStudySeconds(): number {
  return pending.take()
}
