import type { Lessons } from '../lessons/lessons'
import { owners, type PlayedGames } from '../records/played-games'
import { recordName } from '../records/record-view'

export type SubjectKind = 'chess' | 'lesson'

/** What people talk about. */
export interface Subject {
  title: string
  /** Who hears of new comments. */
  owners: readonly number[]
  /** Whose word counts most there; missing where nobody teaches. */
  teacher?: number
}

interface SubjectRules {
  /** As the app calls the kind. */
  type: 1 | 2
  /** Refuses whoever may not see it, and so neither what is said of it. */
  need(id: number, uid: number): Subject
}

export type Subjects = Readonly<Record<SubjectKind, SubjectRules>>

export function subjects({ lessons, playedGames }: { lessons: Lessons; playedGames: PlayedGames }): Subjects {
  return {
    chess: {
      type: 2,
      need(id, uid) {
        const record = playedGames.need(id, uid)
        return { title: recordName(record), owners: owners(record) }
      },
    },
    lesson: {
      type: 1,
      need(id) {
        const { bookname, teacher: teaches } = lessons.need(id)
        const teacher = lessons.teacher(teaches)?.uid
        return { title: bookname, owners: teacher ? [teacher] : [], teacher }
      },
    },
  }
}
