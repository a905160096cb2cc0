import type { BundleRow } from '@/core/protocol/lessons'
import { isFree, priceOf, type Lesson, type Series } from './course'

const toFen = (yuan: number): number => Math.round(yuan * 100) / 100

interface Buyer {
  hasLesson(id: number): boolean
  hasSeries: boolean
}

/** What a whole series costs somebody: the courses that he has take off their share of what all cost today one by one. */
export function bundleRow({ bundle }: Pick<Series, 'bundle'>, lessons: readonly Pick<Lesson, 'id' | 'plans'>[], buyer: Buyer): BundleRow {
  const sum = (some: typeof lessons): number => toFen(some.reduce((total, lesson) => total + (isFree(lesson) ? 0 : priceOf(lesson)), 0))
  const owned = lessons.filter(({ id }) => buyer.hasLesson(id))
  const all = sum(lessons)
  const remaining = toFen(all - sum(owned))
  const full = bundle?.price ?? 0
  const price = owned.length === lessons.length ? 0 : toFen(all ? (full * remaining) / all : full)
  return {
    enabled: bundle ? 1 : 0, price, full_price: full, marketprice: all, remain_sum: remaining, owned_count: owned.length, deduction: toFen(full - price),
    validity_days: Math.max(0, bundle?.days ?? 0), isbuy: buyer.hasSeries ? 1 : 0,
  }
}
