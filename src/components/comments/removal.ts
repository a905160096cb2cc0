import { carryOut } from '@/components/carry-out'
import { errnoNotFound } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { queueModal } from '@/utils/modal-queue'

/** Asks before something goes, and says why when it stays. Answers whether it is gone. */
export async function removeAfterAsking(title: string, content: string, remove: () => Promise<ResultRecord>): Promise<boolean> {
  if (!(await queueModal({ title, content, confirmText: '删除' }))) return false
  const reply = await carryOut(remove)
  if (!reply) return false
  // It went before, when the answer got lost, or by another hand.
  const isGone = succeeded(reply) || reply.errno === errnoNotFound
  if (!isGone) toast(reply.message || '删除失败')
  return isGone
}
