import type { EvaluationKind } from '@/network/talk/evaluation-api'

/** The user has rated something: whoever shows what people think of it reads it anew. */
export const evaluateSuccessEvent = 'lesson:evaluateSuccess'

declare module '@/kit/events' {
  interface AppEvents {
    /** Of a lesson its `lessonid`, of everything else its `id`; the other one is "". */
    'lesson:evaluateSuccess': { kind: EvaluationKind; lessonid: string; id: string; grade: number }
  }
}
