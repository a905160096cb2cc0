/*
 * Opens the practice of a lesson's position after checking that the feature is on and the section
 * is allowed.
 */
import { openLessonPractice } from '@/components/practice/lesson-practice'
import { toast } from '@/kit/dialogs'
import type { CatalogSection } from '@/network/lessons/lesson-rows'
import { featureFlags } from '@/utils/feature-flags'
import type { Lesson } from './lesson'

/** Opens a position of the lesson to be played out. */
export function practise(lesson: Lesson, section: CatalogSection): void {
  if (!featureFlags.practice) return
  if (!lesson.allows(section)) return toast('付费章节练一练需购买')
  // When the lesson is neither owned nor free, a free section still opens, with the practice
  // limited to free ones.
  const isWhole = lesson.isbuy > 0 || lesson.facts.isFree
  void openLessonPractice({ lessonId: lesson.id, fen: section.fen, title: section.title, isBuy: isWhole, freeOnly: !isWhole })
}
