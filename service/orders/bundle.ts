import type { BundleRow } from '@/core/protocol/lessons'
import type { SeriesGoods } from './course-goods'

const toFen = (yuan: number): number => Math.round(yuan * 100) / 100

/** What a whole series costs somebody: the courses that he has take off their share of what all cost today one by one. */
export function bundleRow({ lessons, bundle }: Pick<SeriesGoods, 'lessons' | 'bundle'>, isOwned: (lesson: number) => boolean, isBought: boolean): BundleRow {
  const sum = (some: SeriesGoods['lessons']): number => toFen(some.reduce((total, { price }) => total + price, 0))
  const owned = lessons.filter(({ id }) => isOwned(id))
  const all = sum(lessons)
  const remaining = toFen(all - sum(owned))
  const full = bundle?.price ?? 0
  const price = owned.length === lessons.length ? 0 : toFen(all ? (full * remaining) / all : full)
  return {
    enabled: bundle ? 1 : 0, price, full_price: full, marketprice: all, remain_sum: remaining, owned_count: owned.length, deduction: toFen(full - price),
    validity_days: Math.max(0, bundle?.days ?? 0), isbuy: isBought ? 1 : 0,
  }
}
