import type { Plan } from '@/network/wallet/shop-api'

/** "年卡 | 每天0.7元" is a name and what stands under it. */
export function planTexts({ specName }: Pick<Plan, 'specName'>): { name: string; note: string } {
  const [name = '', note, other] = specName.split(/\s*\|\s*/)
  return { name: name || '套餐', note: note || other || '' }
}

/** Most people want a year. */
export function isRecommended(plan: Plan): boolean {
  return planTexts(plan).name.includes('年卡')
}

export function defaultPlanIndex(plans: readonly Plan[]): number {
  return Math.max(0, plans.findIndex(isRecommended))
}
