import { sectionTypes } from '@/core/protocol/lessons'
import type { CatalogSection, LessonRecord } from '@/network/lessons/lesson-rows'
import { featureFlags } from '@/utils/feature-flags'
import { sectionKind } from '../video/section-kinds'
import type { Lesson } from './lesson'

// In which order one learns the sections of a lesson.

type Id = string | number

export const isLearned = ({ userLearnRatio }: CatalogSection) => userLearnRatio >= 99

/** It plays on a stage. */
export const isFilm = ({ tid, sectiontype }: CatalogSection) => !Number(tid) && sectionKind(sectiontype)?.plays !== false

/** The app can show it. */
const isTaught = ({ tid, sectiontype }: CatalogSection) => !Number(tid) && sectiontype !== sectionTypes.link

export function sectionsAfter({ sections }: Lesson, sectionid: Id): CatalogSection[] {
  const place = sections.findIndex(({ section }) => String(section.id) === String(sectionid))
  return place < 0 ? [] : sections.slice(place + 1).map(({ section }) => section)
}

/** Texts that the user has read are passed over. */
export function nextAfter(lesson: Lesson, sectionid: Id): CatalogSection | null {
  return sectionsAfter(lesson, sectionid).find((section) => isTaught(section) && (isFilm(section) || !isLearned(section))) ?? null
}

/** The position to practise that belongs to a section, if the user may. */
export function practiceOf(lesson: Lesson, sectionid: Id): CatalogSection | null {
  const [next] = sectionsAfter(lesson, sectionid)
  return next && Number(next.tid) && featureFlags.practice && lesson.allows(next) ? next : null
}

/** Where an owner goes on: with what he has begun, else with the next that he hasn't learned. Who has learned all begins anew. */
export function placeIn({ isbuy, detail, sections }: Lesson): LessonRecord | null {
  const last = isbuy > 0 ? detail?.record : null
  if (!last) return null
  const rows = sections.filter(({ section }) => isTaught(section))
  const at = rows.findIndex(({ section }) => String(section.id) === String(last.sectionid))
  const next = [...rows.slice(at), ...rows.slice(0, at)].find(({ section }) => !isLearned(section)) ?? rows[0]
  if (at < 0 || !next || next === rows[at]) return last
  return { sectionid: next.section.id, playtime: 0, title: next.section.title, ptitle: next.group }
}
