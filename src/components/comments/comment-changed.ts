import type { CommentRecord } from '@/network/comment-api'

/** Tells the lists under a thread what has become of its comment. */
export const commentChangedEvent = 'lesson:commentChanged'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:commentChanged': { id: string; deleted?: true; islike?: 0 | 1; prizenum?: number; replynum?: number; reply?: CommentRecord[] }
  }
}
