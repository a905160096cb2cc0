import type { ResultRecord } from '@/core/protocol/result'

/** What is to go wrong with a route, an operation or a push. */
interface Fault {
  op: string
  /** Answered in place of the operation when `errno`, `message` or `data` is set. */
  answer: ResultRecord | null
  delay: number
  /** No answer ever comes. */
  drop: boolean
  /** How often; 0 takes the fault back. */
  times: number
}

export class Faults {
  private readonly set = new Map<string, Fault>()

  put(fault: Fault): void {
    if (fault.times > 0) this.set.set(fault.op, fault)
    else this.set.delete(fault.op)
  }

  clear(): void {
    this.set.clear()
  }

  /** The fault that this time is hit by, counted down. */
  take(op: string): Fault | null {
    const fault = this.set.get(op)
    if (!fault) return null
    this.put({ ...fault, times: fault.times - 1 })
    return fault
  }
}
