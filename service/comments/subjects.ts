import { commentedTypes, type CommentedType } from '@/core/protocol/comments'
import type { Lessons } from '../lessons/lessons'
import { owners, type PlayedGames } from '../records/played-games'
import { recordName } from '../records/record-view'

export type SubjectKind = 'chess' | 'lesson' | 'post'

/** What people talk about. */
export interface Subject {
  title: string
  /** Who hears of new comments. */
  owners: readonly number[]
  /** Whose word counts most there; missing where nobody teaches. */
  teacher?: number
}

interface SubjectRules {
  /** As the app's notices call the kind; null where they don't tell of it. */
  type: CommentedType | null
  /** Refuses whoever may not see it, and so neither what is said of it. */
  need(id: number, uid: number): Subject
}

export type Subjects = Readonly<Record<SubjectKind, SubjectRules>>

interface Parts {
  lessons: Lessons
  playedGames: PlayedGames
  /** The forum's. */
  posts: { need(id: number): { title: string; uid: number } }
}

export function subjects({ lessons, playedGames, posts }: Parts): Subjects {
  return {
    chess: {
      type: commentedTypes.record,
      need(id, uid) {
        const record = playedGames.need(id, uid)
        return { title: recordName(record), owners: owners(record) }
      },
    },
    lesson: {
      type: commentedTypes.lesson,
      need(id) {
        const { bookname, teacher: teaches } = lessons.need(id)
        const teacher = lessons.teacher(teaches)?.uid
        return { title: bookname, owners: teacher ? [teacher] : [], teacher }
      },
    },
    post: {
      type: null,
      need(id) {
        const { title, uid } = posts.need(id)
        return { title, owners: [uid] }
      },
    },
  }
}
