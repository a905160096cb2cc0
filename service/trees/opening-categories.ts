import type { OpeningCategory, Role, Wdl } from '@/core/protocol/trees'
import { addUp, countGames, type Outcomes } from './game-trees'
import { openings } from './openings'

/** As the side with that role sees it. */
export function wdlOf({ red, draw, black }: Outcomes, role: Role): Wdl {
  return role === 'r' ? { w: red, h: draw, l: black } : { w: black, h: draw, l: red }
}

/** The games that follow no named opening, or start elsewhere. */
const others = { id: 0, name: '其他', parent: 0 }

/** An opening and all its branches. */
export function familyOf(opening: number): number[] {
  const branches = opening === others.id ? [] : openings.filter(({ parent }) => parent === opening)
  return [opening, ...branches.flatMap(({ id }) => familyOf(id))]
}

/** The branches of an opening that were played; 0 is for the openings that are no branches. */
export function openingCategories(
  played: ReadonlyMap<number, Outcomes>, parent: number, role: Role, isExplained: (opening: number) => boolean,
): OpeningCategory[] {
  const all = (id: number): Outcomes => addUp(familyOf(id).flatMap((one) => played.get(one) ?? []))
  const branches = (id: number) => [...openings, others].filter((one) => one.parent === id && countGames(all(one.id)) > 0)
  return branches(parent).map(({ id, name, parent: pid }) => {
    const nums = wdlOf(all(id), role)
    return { id, name, pid, kid: isExplained(id) ? 1 : 0, hasChild: id !== others.id && branches(id).length > 0 ? 1 : 0, nums, selfNums: nums }
  })
}
