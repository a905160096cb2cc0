/*
 * Gives each commented type its name, the address of its page and the invitation to write; the
 * `Record` type demands an entry for every `CommentedType`.
 */
import { lessonPage } from '@/components/lesson/lesson-page'
import { commentedTypes, type CommentedType } from '@/core/protocol/comments'

interface CommentedThing {
  name: string
  page(id: string): string
  /** Stands in the empty field below its comments. */
  invitation: string
}

export const commentedThings: Readonly<Record<CommentedType, CommentedThing>> = {
  [commentedTypes.lesson]: { name: '课程', page: (id) => lessonPage(id), invitation: '快来参与课程讨论吧' },
  [commentedTypes.record]: { name: '棋谱', page: (id) => `/pages/manual/detail?chessid=${encodeURIComponent(id)}`, invitation: '快来参与讨论吧' },
}
