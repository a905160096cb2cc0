/*
 * Takes a game from `source` to the clipboard: block reason, moves and login are checked first,
 * then membership, and the user confirms before the text is copied. Each check that fails ends the
 * export there.
 */
import { useAiMember } from '@/components/analysis/member'
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import type { RecordExportSource } from '@/records/record-export'
import { gateRecordExport } from '@/services/membership/purchase-gate'
import { queueModal } from '@/utils/modal-queue'
import { aiMemberProductName } from '@/utils/product'
import { trackEvent } from '@/utils/usage/track'
import { usageEventRecordExport } from '@/utils/usage/usage-events'
import { requireLogin } from '@/wiring'

const noMoves = '还没有着法，走几步再导出'
const noticeMs = 2500

/** Gives a member the text of a game; `blockReason` says why this one may not leave the app. */
export function useRecordExport(source: () => RecordExportSource | null, blockReason: () => string) {
  const member = useAiMember()
  // True only during the membership check and the module load, so a second tap then does nothing.
  // It is set after the login check, or the resumed export would stop at once.
  let busy = false

  return async function exportRecord(): Promise<void> {
    if (busy) return
    if (blockReason()) return toast(blockReason())
    const game = source()
    if (!game) return toast(noMoves)
    if (!requireLogin({ resume: () => void exportRecord() })) return
    busy = true
    // Both run side by side. A failed import becomes null instead of rejecting, so `busy` is still
    // reset and the user reads a network message.
    const [isAllowed, writer] = await Promise.all([
      member.allows(gateRecordExport, `开通${aiMemberProductName}后可导出棋谱`),
      import('@/records/record-export').catch(() => null),
    ])
    busy = false
    if (!isAllowed) return
    if (!writer) return toast('网络异常，请稍后重试')
    const { text, moves } = writer.buildRecordExport(game)
    // A source can exist and still hold no moves; that shows only once the text is built.
    if (!moves) return toast(noMoves)
    // Only a touch may fill the clipboard.
    if (!(await queueModal({ title: '导出棋谱', content: `共 ${moves} 步，含变着和注释`, confirmText: '复制棋谱文本' }))) return
    if (!(await copyText(text))) return toast('复制失败，请重试')
    trackEvent(usageEventRecordExport, { how: 'copy' })
    toast('棋谱文本已复制，可粘贴到打谱软件或发给棋友', { ms: noticeMs })
  }
}
