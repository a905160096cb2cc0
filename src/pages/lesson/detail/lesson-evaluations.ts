/*
 * Holds a lesson's paged evaluations and lets replies to them be written and removed. Both go
 * through one helper, which calls the service, tells the user the outcome and changes the matching
 * row of the loaded list without fetching again. A rating given elsewhere arrives as an event and
 * refreshes the list.
 */
import { onScopeDispose, proxyRefs, ref } from 'vue'
import { evaluateSuccessEvent } from '@/components/evaluations/evaluate-success'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { on } from '@/kit/events'
import type { Evaluation } from '@/network/talk/evaluation-api'
import { toUserErrorText } from '@/network/user-error-text'
import { evaluationApi } from '@/page-services'
import { queueModal } from '@/utils/modal-queue'
import { usePagedList } from '@/utils/paged-list'
import { requireLogin } from '@/wiring'

export type LessonEvaluations = ReturnType<typeof useLessonEvaluations>

/** What people think of a lesson, and what its teacher answers. */
export function useLessonEvaluations(lessonId: string) {
  const list = usePagedList((page) => evaluationApi.fetchLessonEvaluations(lessonId, page))
  /** The user has just rated it. */
  const rated = ref(false)

  // Ratings of other kinds or of other lessons are passed over; the listening ends with the scope.
  onScopeDispose(on(evaluateSuccessEvent, ({ kind, lessonid }) => {
    if (kind !== 'lesson' || lessonid !== lessonId) return
    rated.value = true
    void list.refresh()
  }))

  /** Shows the answer once the service has it. */
  async function answer(id: string, reply: string, call: () => Promise<ResultRecord<null>>, done: string, failed: string): Promise<boolean> {
    try {
      const { errno, message } = await call()
      const ok = succeeded({ errno })
      // The service's own message wins over both fixed texts.
      toast(message || (ok ? done : failed))
      // Assigned as a new array with a new row; an empty `reply` stands for a removed one.
      if (ok) list.list = list.list.map((row) => (row.id === id ? { ...row, reply } : row))
      return ok
    } catch (error) {
      toast(toUserErrorText(error))
      return false
    }
  }

  return proxyRefs({
    lessonId,
    list,
    rated,
    /** Answers whether it has arrived. */
    async reply(id: string, content: string): Promise<boolean> {
      // Without a login the answer is false, and nothing is sent.
      return requireLogin() && answer(id, content, () => evaluationApi.replyEvaluation(lessonId, id, content), '回复成功', '回复失败')
    },
    async removeReply({ id }: Evaluation): Promise<void> {
      if (!requireLogin() || !(await queueModal({ title: '删除回复', content: '确定要删除回复吗？', confirmText: '删除' }))) return
      await answer(id, '', () => evaluationApi.deleteEvaluationReply(lessonId, id), '已删除', '删除失败')
    },
  })
}
