import { carryOut } from '@/components/carry-out'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { connectionUiState } from '@/network/connection/connection-state'
import { ensureSocketConnected } from '@/wiring'

interface ChangeRules {
  /** Made twice it would be two. */
  once?: boolean
}

/** Asks the service for a change and tells the user what came of it: `done`, or why not. True when it was made. */
export async function toldChange(request: () => Promise<ResultRecord>, done: string, failed: string, { once }: ChangeRules = {}): Promise<boolean> {
  const send = () => ensureSocketConnected().then(request)
  const reply = once ? await sendOnce(send) : await carryOut(send)
  if (!reply) return false
  toast(succeeded(reply) ? done : reply.message || failed)
  return succeeded(reply)
}

async function sendOnce(send: () => Promise<ResultRecord>): Promise<ResultRecord | null> {
  const reply = connectionUiState.offline ? null : await send().catch(() => null)
  if (!reply) toast('网络异常')
  return reply
}
