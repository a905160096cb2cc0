import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { queueModal } from '@/utils/modal-queue'

/** A longer one is gone from a toast before it is read. */
const longestToast = 16

/** What became of a withdrawal. */
export function tellWithdrawal(reply: Pick<ResultRecord, 'errno' | 'message'>): void {
  const text = reply.message || (succeeded(reply) ? '申请已提交' : '提交失败')
  if (succeeded(reply) || text.length <= longestToast) toast(text)
  else void queueModal({ title: '提现未提交', content: text, showCancel: false, everywhere: true })
}
