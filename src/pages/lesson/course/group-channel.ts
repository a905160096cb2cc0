import type { LessonFacts } from '@/components/lesson/lesson-facts'
import { teachersGroups } from '@/core/protocol/lessons'
import type { LessonDetail } from '@/network/lessons/lesson-api'

/** The group that talks about a lesson; "" when there is none. */
export function groupChannel({ chatType, chatChannel }: Pick<LessonDetail, 'chatType' | 'chatChannel'>, { teacherid }: Pick<LessonFacts, 'teacherid'>, id: string): string {
  if (chatType < 0) return ''
  if (chatType === 0) return chatChannel
  if (chatType === 1) return teacherid > 0 ? String(teachersGroups + teacherid) : ''
  return id
}
