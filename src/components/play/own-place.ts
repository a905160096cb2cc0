import { textOf, type FieldsOf } from '@/core/json'
import type { LevelRanks } from '@/core/protocol/ranks'

/** Whom a ranking compares: the nation, the user's province, his city. */
export type RankScope = 1 | 2 | 3

export const rankScopes: readonly { key: RankScope; label: string }[] = [
  { key: 1, label: '全国' },
  { key: 2, label: '省' },
  { key: 3, label: '市' },
]

/** Where the user stands there, "" for nowhere, and what the place is called. */
export function ownPlace(ranks: FieldsOf<LevelRanks>, scope: RankScope): { place: string; label: string } {
  const [place, name] = {
    1: [ranks.nationalitypaihang, '全国'],
    2: [ranks.resideprovincepaihang, textOf(ranks.resideprovince) || '省'],
    3: [ranks.residecitypaihang, textOf(ranks.residecity) || '市'],
  }[scope]
  return { place: Number(place) ? textOf(place) : '', label: `${textOf(name)}排名` }
}
