import { onScopeDispose } from 'vue'
import { emit, on } from '@/kit/events'
import type { PostRecord } from '@/network/talk/forum-api'

type PostChange = { id: string; deleted?: true } & Partial<Pick<PostRecord, 'islike' | 'prizenum' | 'replynum' | 'isFollow'>>

/** The user has published one. */
export const postAddedEvent = 'forum:postAdded'

declare module '@/kit/events' {
  interface AppEvents {
    'forum:postAdded': undefined
    'forum:postChanged': PostChange
  }
}

/** Tells the other pages that show the post. */
export function tellPostChanged(change: PostChange): void {
  emit('forum:postChanged', change)
}

/** For as long as the component around it lives. */
export function followPosts(handler: (change: PostChange) => void): void {
  onScopeDispose(on('forum:postChanged', handler))
}
