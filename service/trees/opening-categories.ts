import type { OpeningCategory, Role, Wdl } from '@/core/protocol/trees'
import { addUp, countGames, type Outcomes } from './game-trees'
import { openings } from './openings'

/** As the side with that role sees it. */
export function wdlOf({ red, draw, black }: Outcomes, role: Role): Wdl {
  return role === 'r' ? { w: red, h: draw, l: black } : { w: black, h: draw, l: red }
}

/** The branches of an opening that were played; 0 is for the openings that are no branches. */
export function openingCategories(
  played: ReadonlyMap<number, Outcomes>, parent: number, role: Role, isExplained: (opening: number) => boolean,
): OpeningCategory[] {
  const own = (id: number): Outcomes[] => [played.get(id) ?? []].flat()
  const all = (id: number): Outcomes => addUp([...own(id), ...openings.filter((one) => one.parent === id).map((one) => all(one.id))])
  const branches = (id: number) => openings.filter((one) => one.parent === id && countGames(all(one.id)) > 0)
  return branches(parent).map(({ id, name, parent: pid }) => ({
    id, name, pid, kid: isExplained(id) ? 1 : 0, hasChild: branches(id).length > 0 ? 1 : 0, nums: wdlOf(all(id), role), selfNums: wdlOf(addUp(own(id)), role),
  }))
}
