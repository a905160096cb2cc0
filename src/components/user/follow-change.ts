import { toast } from '@/kit/dialogs'
import { emit, on } from '@/kit/events'
import { toUserErrorText } from '@/network/user-error-text'
import { ensureSocketConnected, memberService } from '@/wiring'

const followsChangedEvent = 'refreshFollow'

declare module '@/kit/events' {
  interface AppEvents {
    /** The user follows somebody else than before: lists below the page are out of date. */
    refreshFollow: undefined
  }
}

export function emitFollowsChanged(): void {
  emit(followsChangedEvent, undefined)
}

export function onFollowsChanged(handler: () => void): () => void {
  return on(followsChangedEvent, handler)
}

/** How the user stands to the person now, null when nothing has changed; he hears how it went, `done` when the service says nothing. */
export async function changeFollow(uid: string, unfollow: boolean, done = '操作成功'): Promise<number | null> {
  try {
    await ensureSocketConnected()
    const { ok, status, envelope } = await memberService.follow(uid, unfollow)
    toast(envelope.message || (ok ? done : '操作失败'))
    return ok ? status : null
  } catch (error) {
    toast(toUserErrorText(error))
    return null
  }
}
