import type { LessonDetail } from '@/network/lesson-api'
import type { LessonFacts } from '@/components/lesson/lesson-facts'

const teachersGroups = 10_000_000

/** The group that talks about a lesson; "" when there is none. */
export function groupChannel({ chatType, chatChannel }: Pick<LessonDetail, 'chatType' | 'chatChannel'>, { teacherid }: Pick<LessonFacts, 'teacherid'>, id: string): string {
  if (chatType < 0) return ''
  if (chatType === 0) return chatChannel
  if (chatType === 1) return teacherid > 0 ? String(teachersGroups + teacherid) : ''
  return id
}
