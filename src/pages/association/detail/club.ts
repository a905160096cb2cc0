/*
 * Keeps one club as last loaded and derives the user's standing in it from `userStatus`. `load`
 * connects first and then replaces the whole record, while `change` puts new texts into the record
 * at hand without asking the server.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { clubStatuses } from '@/core/protocol/clubs'
import type { ClubInfo } from '@/network/members/club-rows'
import { toUserErrorText } from '@/network/user-error-text'
import { clubService } from '@/page-services'
import { ensureSocketConnected } from '@/wiring'

export type Club = ReturnType<typeof useClub>

/** A club, and what the user is in it. */
export function useClub(numbers: string) {
  // Shallow, so only a new object is noticed; `change` therefore copies instead of assigning
  // fields.
  const info = shallowRef<ClubInfo | null>(null)
  const error = ref(numbers ? '' : '棋社号无效')
  // Null before loading as well as for a visitor, which is why `isVisitor` also looks at `info`.
  const status = computed(() => info.value?.userStatus ?? null)

  return proxyRefs({
    info,
    /** Why there is nothing to be seen. */
    error,
    isMember: computed(() => (status.value ?? 0) > 0),
    isManager: computed(() => (status.value ?? 0) > clubStatuses.member),
    isVisitor: computed(() => info.value !== null && status.value === null),
    freeTables: computed(() => {
      // With 10 tables and 4 in play this gives 6; it never falls below 0, and is a dash until
      // both numbers are known.
      const { tablenum, playTablesLength } = info.value ?? {}
      return typeof tablenum === 'number' && typeof playTablesLength === 'number' ? String(Math.max(0, tablenum - playTablesLength)) : '—'
    }),
    /** What is known already stays when there is no answer. */
    async load(): Promise<void> {
      try {
        await ensureSocketConnected()
        info.value = await clubService.getClub(numbers)
        error.value = ''
      } catch (failure) {
        error.value = toUserErrorText(failure, '网络异常')
      }
    },
    change(texts: Pick<ClubInfo, 'name' | 'notice'>): void {
      if (info.value) info.value = { ...info.value, ...texts }
    },
  })
}
