/*
 * Holds the signed-in user's balances and membership figures, with the cached copy standing in
 * until the server answers. `restore` has to run before `load`, since it sets `owner` and an
 * answer for a user who isn't `owner` is dropped. What `load` stores under `mineHome` is what the
 * next `restore` reads.
 */
import { proxyRefs, shallowRef } from 'vue'
import { fetchMineSummary, readMineSummary, type MineSummary } from '@/components/user/mine-summary'
import { record, type PlainObject } from '@/core/json'
import { swrRead, swrWrite, userScopedKey } from '@/utils/kept/swr'
import { currentUid } from '@/utils/stored'

const unknown = readMineSummary({})

/** The signed-in user's purses and memberships: from the cache at once, then as the server knows them. */
export function useOwnSummary() {
  const summary = shallowRef(unknown)
  let owner = ''

  function restore(): void {
    if (owner === currentUid()) return
    owner = currentUid()
    summary.value = readCached(swrRead(userScopedKey('mineHome')))
  }

  /** Answers what it says of the user himself; rejects without a connection. */
  async function load(): Promise<PlainObject | null> {
    const uid = currentUid()
    const fresh = await fetchMineSummary()
    if (uid !== currentUid() || uid !== owner) return null
    summary.value = fresh
    if (fresh.memberinfo) swrWrite(userScopedKey('mineHome'), { selfInit: fresh }, { persist: true })
    return fresh.memberinfo
  }

  return proxyRefs({ summary, restore, load })
}

/**
 * Rebuilds the summary field by field, so an entry that lacks fields still gives a whole one:
 * without `balance` it reads "-", without `aiVip` 0. `memberinfo` stays null until `load` brings
 * it.
 */
function readCached(entry: unknown): MineSummary {
  const known = record<MineSummary>(record<{ selfInit: MineSummary }>(entry).selfInit)
  const text = (name: 'balance' | 'reward' | 'copper' | 'score') => String(known[name] ?? '-')
  return {
    balance: text('balance'), reward: text('reward'), copper: text('copper'), score: text('score'),
    courseVip: Number(known.courseVip) || 0, courseVipOnSale: known.courseVipOnSale === true, aiVip: Number(known.aiVip) || 0, memberinfo: null,
  }
}
