/*
 * Turns the user's ranking fields into what a board shows for one scope, and lists the scopes as
 * tabs.
 */
import { textOf, type FieldsOf } from '@/core/json'
import { rankScopes, type LevelRanks, type RankScope } from '@/core/protocol/ranks'

const scopeNames: Readonly<Record<RankScope, string>> = { [rankScopes.all]: '全国', [rankScopes.province]: '省', [rankScopes.city]: '市' }

export const scopeTabs = Object.values(rankScopes).map((key) => ({ key, label: scopeNames[key] }))

/** Where the user stands there, "" for nowhere, and what the place is called. */
export function ownPlace(ranks: FieldsOf<LevelRanks>, scope: RankScope): { place: string; label: string } {
  const places: Readonly<Record<RankScope, { place: unknown; name?: unknown }>> = {
    [rankScopes.all]: { place: ranks.nationalitypaihang },
    [rankScopes.province]: { place: ranks.resideprovincepaihang, name: ranks.resideprovince },
    [rankScopes.city]: { place: ranks.residecitypaihang, name: ranks.residecity },
  }
  const { place, name } = places[scope]
  // Null, 0, "0" and text that is no number all give "", while "12" stays "12". Without a province
  // or city name the label falls back to the scope's own, as in 省排名.
  return { place: Number(place) ? textOf(place) : '', label: `${textOf(name) || scopeNames[scope]}排名` }
}
