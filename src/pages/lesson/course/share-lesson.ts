import { lessonCardDesc } from '@/components/lesson/lesson-card'
import type { LessonFacts } from '@/components/lesson/lesson-facts'
import { shareSheet } from '@/page-services'
import type { ShareTool } from '@/services/share/share-sheet'
import { navigatePage } from '@/utils/navigation'
import { settingsPage } from '@/utils/page-links'

interface SharedLesson {
  id: string
  lesson: LessonFacts
  teacherName: string
}

interface OwnerTools {
  /** He may watch all of it. */
  isOwned: boolean
  /** Where it won't be his for ever. */
  buy?: () => void
}

/** Shares a lesson; its owner finds there, too, what else he can do with it. */
export function shareLesson({ id, lesson, teacherName }: SharedLesson, owner?: OwnerTools): void {
  const title = lesson.bookname || '象棋课程'
  const desc = lessonCardDesc({ ...lesson, teacher: teacherName })
  shareSheet.shareWithFallback({ type: 'lesson', lessonid: id }, { title, image: lesson.image }, {
    card: { kind: 'lesson', id, title, image: lesson.image, ...(desc && { desc }) },
    tools: owner ? ownerTools(id, owner) : [],
  })
}

function ownerTools(id: string, { isOwned, buy }: OwnerTools): ShareTool[] {
  if (!isOwned) return []
  return [
    { name: '播放设置', icon: 'icon-settings', run: () => void navigatePage(settingsPage('lesson')) },
    { name: '课程详情', icon: 'icon-file-text', run: () => void navigatePage(`/pages/lesson/lesson-detail-more?id=${encodeURIComponent(id)}`) },
    ...(buy ? [{ name: '购买课程', icon: 'icon-shopping-cart', run: buy }] : []),
  ]
}
