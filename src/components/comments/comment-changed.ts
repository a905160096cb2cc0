import { onScopeDispose } from 'vue'
import { on } from '@/kit/events'
import type { CommentRecord } from '@/network/talk/comment-api'

/** Tells the lists under a thread what has become of its comment. */
export const commentChangedEvent = 'lesson:commentChanged'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:commentChanged': { id: string; deleted?: true; islike?: 0 | 1; prizenum?: number; replynum?: number; reply?: CommentRecord[] }
  }
}

/** Keeps a list in step with the threads above it, for as long as the component around it lives. */
export function followComments(shown: { readonly list: readonly CommentRecord[] }, drop: (id: string) => void): void {
  onScopeDispose(on(commentChangedEvent, ({ id, deleted, ...changes }) => {
    const comment = shown.list.find((one) => one.id === id)
    if (deleted) drop(id)
    else if (comment) Object.assign(comment, changes)
  }))
}
