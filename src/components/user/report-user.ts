/*
 * Sends a report about a user once the socket is connected, and shows the outcome as a toast.
 */
import type { ReportCategory } from '@/core/protocol/reports'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { ensureSocketConnected, memberService } from '@/wiring'

/** The user hears what becomes of it. */
export async function reportUser(uid: string, type: ReportCategory, content: string): Promise<void> {
  try {
    // Inside the `try`, so that a failed connection ends in a toast too, as a failed report does.
    await ensureSocketConnected()
    const reply = await memberService.report(uid, type, content)
    toast(succeeded(reply) ? `${reply.message || '已提交'}，系统会核实处理` : reply.message || '操作失败')
  } catch (error) {
    toast(toUserErrorText(error))
  }
}
