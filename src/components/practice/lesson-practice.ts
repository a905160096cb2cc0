import type { Query } from '@/kit/pages'
import { navigatePage } from '@/utils/navigation'
import { safeDecodeParam } from '@/utils/page-param'

/** A position to play out against the computer. */
export interface LessonPractice {
  /** "" when it is from no lesson. */
  lessonId: string
  fen: string
  title: string
  /** All positions of the lesson are open to the user. */
  isBuy: boolean
  /** Only those of its free sections are. */
  freeOnly: boolean
}

export async function openLessonPractice({ isBuy, freeOnly, ...texts }: LessonPractice): Promise<void> {
  const flag = (is: boolean): string => (is ? '1' : '0')
  const query = new URLSearchParams({ ...texts, isBuy: flag(isBuy), freeOnly: flag(freeOnly) }).toString().replaceAll('+', '%20')
  await navigatePage(`/pages/lesson/practice?${query}`)
}

export function readLessonPractice({ lessonId, fen, title, isBuy, freeOnly }: Query): LessonPractice {
  const [id, position, name] = [lessonId, fen, title].map((value) => safeDecodeParam(value).trim())
  return { lessonId: id, fen: position, title: name, isBuy: isBuy === '1', freeOnly: freeOnly === '1' }
}
