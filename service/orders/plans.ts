import type { PlanOffer, TopupOffer } from '@/core/protocol/shop'

/** A membership for so many days, -1 for ever; prices in yuan. */
interface Plan {
  name: string
  price: number
  /** What the same days cost by the month; 0 isn't told. */
  usual: number
  days: number
}

const aiPlans: readonly Plan[] = [
  { name: '月卡', price: 30, usual: 0, days: 30 },
  { name: '季卡', price: 80, usual: 90, days: 90 },
  { name: '年卡', price: 268, usual: 360, days: 365 },
]

const coursePlans: readonly Plan[] = [
  { name: '年卡', price: 198, usual: 0, days: 365 },
  { name: '永久', price: 598, usual: 0, days: -1 },
]

/** The AI membership; the levels of courses come after it. */
export const aiLevel = 1

/** Plans are numbered through all levels. */
const perLevel = 100

export function plansOf(level: number): PlanOffer[] {
  return (level === aiLevel ? aiPlans : coursePlans).map(({ name, price, usual, days }, index) => ({
    spec_id: level * perLevel + index + 1, spec_name: name, spec_price: price, spec_marketprice: usual, spec_day: days,
  }))
}

export function levelOfPlan(plan: number): number {
  return Math.floor(plan / perLevel)
}

/** One 币 is one yuan. */
export const topups: readonly TopupOffer[] = [6, 30, 68, 128, 328].map((amount, index) => ({
  id: index + 1, num: amount, price: amount, productId: `balance.${amount}`,
}))

/** In whole yuan, when the user names the amount himself. */
export const ownTopup = { min: 1, max: 9999 }
