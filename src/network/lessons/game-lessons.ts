import { isPlainObject, record, records, textOf } from '@/core/json'
import type { GameLessonRow, GameLessons as SentGameLessons } from '@/core/protocol/lessons'
import { normalizeLessonRow, type LessonRow } from './lesson-rows'

export interface GameLesson extends LessonRow {
  /** The section that goes farthest along with the game, "" for none. */
  sid: string
}

export interface GameLessons {
  lessons: GameLesson[]
  /** The opening that was played, "" for none with a name. */
  opening: string
}

/** What explains a game: a list, a list in a record, or a single lesson. */
export function readGameLessons(lessonInfo: unknown): GameLessons {
  const info = record<SentGameLessons['lessonInfo'] & { bjTag: string }>(lessonInfo)
  const inner = info.lessonInfo ?? lessonInfo
  const rows = records<GameLessonRow>(isPlainObject(inner) ? [inner] : inner)
  return {
    lessons: rows.map((row) => ({ ...normalizeLessonRow(row), sid: textOf(row.sid) })).filter(({ id, bookname }) => id !== '' && bookname !== ''),
    opening: textOf(info.nameTotal ?? info.bjTag).trim(),
  }
}
