import { owners, type PlayedGames } from '../records/played-games'
import { recordName } from '../records/record-view'

export type SubjectKind = 'chess'

/** What people talk about. */
export interface Subject {
  title: string
  /** Who hears of new comments. */
  owners: readonly number[]
}

interface SubjectRules {
  /** As the app calls the kind. */
  type: 1 | 2
  /** Refuses whoever may not see it, and so neither what is said of it. */
  need(id: number, uid: number): Subject
}

export type Subjects = Readonly<Record<SubjectKind, SubjectRules>>

export function subjects({ playedGames }: { playedGames: PlayedGames }): Subjects {
  return {
    chess: {
      type: 2,
      need(id, uid) {
        const record = playedGames.need(id, uid)
        return { title: recordName(record), owners: owners(record) }
      },
    },
  }
}
