import { shallowReactive } from 'vue'
import type { ShareCard } from '@/core/protocol/share-card'
import { navigatePage } from '@/utils/navigation'

interface ContentPick {
  /** Whom it is for, "" where he has no name. */
  friendName: string
  resolve: ((card: ShareCard | null) => void) | null
}

/** What somebody chooses on another page to send it in a chat. */
export const contentPickState: ContentPick = shallowReactive({ friendName: '', resolve: null })

/** null when he leaves the page without a choice. */
export function openContentPick(kind: 'chess' | 'lesson', friendName: string): Promise<ShareCard | null> {
  resolveContentPick(null)
  return new Promise((resolve) => {
    Object.assign(contentPickState, { friendName: friendName.trim(), resolve })
    void navigatePage(`/pages/messages/pick-content?kind=${kind}`).then((opened) => opened || resolveContentPick(null))
  })
}

/** Ends the choice, once. */
export function resolveContentPick(card: ShareCard | null): void {
  const { resolve } = contentPickState
  contentPickState.resolve = null
  resolve?.(card)
}
