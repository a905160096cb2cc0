import type { Posts } from '../forum/posts'
import { owners, type PlayedGames } from '../records/played-games'
import { recordName } from '../records/record-view'

export type SubjectKind = 'chess' | 'post'

/** What people talk about. */
export interface Subject {
  title: string
  /** Who hears of new comments. */
  owners: readonly number[]
}

interface SubjectRules {
  /** As the app's notices call the kind; nobody is told of the others. */
  type?: 1 | 2
  /** Refuses whoever may not see it, and so neither what is said of it. */
  need(id: number, uid: number): Subject
}

export type Subjects = Readonly<Record<SubjectKind, SubjectRules>>

export function subjects({ playedGames, posts }: { playedGames: PlayedGames; posts: Posts }): Subjects {
  return {
    chess: {
      type: 2,
      need(id, uid) {
        const record = playedGames.need(id, uid)
        return { title: recordName(record), owners: owners(record) }
      },
    },
    post: {
      need(id) {
        const { title, uid } = posts.need(id)
        return { title, owners: [uid] }
      },
    },
  }
}
