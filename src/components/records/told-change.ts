import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { ensureSocketConnected } from '@/wiring'

/** Asks the game server for a change and tells the user what came of it: `done`, or why not. True when it was made. */
export async function toldChange(request: () => Promise<ResultRecord>, done: string, failed: string): Promise<boolean> {
  try {
    await ensureSocketConnected()
    const reply = await request()
    toast(succeeded(reply) ? done : reply.message || failed)
    return succeeded(reply)
  } catch {
    toast('网络异常')
    return false
  }
}
