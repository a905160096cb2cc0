/*
 * Watches a list of uids and fills a shared record with each person once he is found, so that
 * readers redraw one by one.
 */
import { onScopeDispose, shallowReactive, watch } from 'vue'
import { untilThere } from '@/utils/until-there'
import { ensureSocketConnected, memberService } from '@/wiring'

type Person = NonNullable<Awaited<ReturnType<typeof memberService.getMemberInfo>>>

/** Names and faces by uid, as soon as the service tells them. */
export function usePeople(uids: () => readonly string[]): Readonly<Record<string, Person>> {
  const people = shallowReactive<Record<string, Person>>({})
  const asked = new Set<string>()
  const left = new AbortController()

  async function load(uid: string): Promise<void> {
    if (asked.has(uid)) return
    // Marked before the first await, so a uid that turns up again while its request is running
    // isn't asked for twice.
    asked.add(uid)
    const person = await untilThere(async () => {
      await ensureSocketConnected()
      return memberService.getMemberInfo(uid)
    }, { unwanted: left.signal })
    if (person) people[uid] = person
  }

  watch(uids, (wanted) => wanted.forEach((uid) => void load(uid)), { immediate: true })
  // Ends the attempts still going on when the owning scope is disposed.
  onScopeDispose(() => left.abort())
  return people
}
