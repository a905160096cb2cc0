import { isPlainObject, numberOf, type PlainObject } from '@/core/json'
import type { LearnTabData } from '@/core/protocol/lessons'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf, neededDataOf } from '@/network/api/api-reply'
import { allRowsOf } from '@/network/list-page'
import { readInterests, type Interests } from './learn-rows'
import { normalizeLessonRows, type LessonRow } from './lesson-rows'

/** What the learn tab offers, and what its user would like to learn. */
export function createLearnApi(api: Pick<ApiClient, 'callApi' | 'callApiAsUser'>) {
  return {
    /** As it was sent, so that it can be kept: `readLearnHome` reads it. null when the service refuses. */
    async fetchLearnHome(): Promise<PlainObject | null> {
      const data: unknown = dataOf<LearnTabData>(await api.callApi('index', 'init'))
      return isPlainObject(data) && Object.keys(data).length > 0 ? data : null
    },

    /** The lessons as they were sent, and the page to ask for next. */
    async fetchTagLessons(type: string, page = 1): Promise<{ list: unknown; page: number }> {
      const reply = await api.callApi('index', 'getBiaoqianLesson', { type, page })
      const { list, page: next } = dataOf(reply)
      return { list: allRowsOf({ ...reply, data: list }), page: numberOf(next ?? page) }
    },

    fetchMoreDayLessons: async (recid: string): Promise<LessonRow[]> =>
      normalizeLessonRows(allRowsOf(await api.callApi('index', 'more_lesson', { recid }))),

    /** What the service says to the claim; "" for a link that names anything else than the gift. */
    async claimGift(link: string): Promise<string> {
      const named = new URLSearchParams(link.trim().replace(/^[&?\s]+/, ''))
      if (named.get('do') !== 'getcoupon' || named.get('op') !== 'regGive') return ''
      return (await api.callApi('getcoupon', 'regGive')).message.trim()
    },

    fetchLessonInterests: async (): Promise<Interests[]> => readInterests(neededDataOf<unknown>(await api.callApiAsUser('chooselesson', 'init')).category),

    /** Ids of categories, teachers and playing levels. */
    async submitLessonInterests(cat: readonly string[], teac: readonly string[], diff: readonly string[]): Promise<boolean> {
      return succeeded(await api.callApiAsUser('chooselesson', 'choose', { cat: cat.join(), teac: teac.join(), diff: diff.join() }))
    },
  }
}
