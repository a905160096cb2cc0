import { openLesson } from '@/components/lesson/lesson-page'
import { emit } from '@/kit/events'
import { getPages, goBack } from '@/kit/pages'
import { safeDecodeParam } from '@/utils/page-param'

/** The open page of this lesson opens the section when it is seen again. */
export const playSectionEvent = 'lesson:playSection'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:playSection': { id: string; sid: string }
  }
}

/** On the lesson's own page, where the next section follows: the one below, or a new one. */
export function openOnLessonPage(id: string, sid: string): void {
  const below = getPages().at(-2)
  if (below?.route !== 'pages/lesson/detail' || safeDecodeParam(below.query.id).trim() !== id) return openLesson(id, { sid })
  emit(playSectionEvent, { id, sid })
  void goBack()
}
