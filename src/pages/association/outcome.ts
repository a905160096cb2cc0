import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { ensureSocketConnected } from '@/wiring'

/** Asks for a change and tells the user what came of it; null when nothing has changed. */
export async function tellOutcome<T>(ask: () => Promise<ResultRecord<T>>, failure: string): Promise<ResultRecord<T> | null> {
  try {
    await ensureSocketConnected()
    const reply = await ask()
    const isDone = succeeded(reply)
    toast(reply.message || (isDone ? '完成' : failure))
    return isDone ? reply : null
  } catch (error) {
    toast(toUserErrorText(error, failure))
    return null
  }
}
