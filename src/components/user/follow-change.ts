import { onScopeDispose } from 'vue'
import { carryOut } from '@/components/carry-out'
import { toast } from '@/kit/dialogs'
import { emit, on } from '@/kit/events'
import { ensureSocketConnected, memberService } from '@/wiring'

const followsChangedEvent = 'refreshFollow'

/** How the user stands to somebody now. */
interface FollowChange {
  uid: string
  status: number
}

declare module '@/kit/events' {
  interface AppEvents {
    /** The user follows or blocks somebody else than before: lists below the page are out of date. */
    refreshFollow: FollowChange
  }
}

export function emitFollowsChanged(change: FollowChange): void {
  emit(followsChangedEvent, change)
}

/** Keeps a list in step for as long as the component around it lives; what lies far down in it isn't read again. */
export function followFollows(shown: { readonly list: readonly FollowChange[] }, renew: () => void): void {
  onScopeDispose(on(followsChangedEvent, ({ uid, status }) => {
    const person = shown.list.find((one) => one.uid === uid)
    if (person) person.status = status
    renew()
  }))
}

/** How the user stands to the person now, null when nothing has changed; he hears how it went, `done` when the service says nothing. */
export async function changeFollow(uid: string, unfollow: boolean, done = '操作成功'): Promise<number | null> {
  const reply = await carryOut(() => ensureSocketConnected().then(() => memberService.follow(uid, unfollow)))
  if (!reply) return null
  const { ok, status, envelope } = reply
  toast(envelope.message || (ok ? done : '操作失败'))
  return ok ? status : null
}
