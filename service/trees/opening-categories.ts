import type { OpeningCategory, Role, Wdl } from '@/core/protocol/trees'
import { openings } from '../library/openings'
import type { Endings } from './game-trees'

const nothing: Endings = { red: 0, draw: 0, black: 0 }

/** As the side with that role sees it. */
export function wdlOf({ red, draw, black }: Endings, role: Role): Wdl {
  return role === 'r' ? { w: red, h: draw, l: black } : { w: black, h: draw, l: red }
}

/** The branches of an opening that were played; 0 is for the openings that are no branches. */
export function openingCategories(played: ReadonlyMap<number, Endings>, parent: number, role: Role): OpeningCategory[] {
  const branchesOf = (id: number) => openings.filter((one) => one.parent === id && gamesIn(one.id) > 0)
  const allOf = (id: number): Endings =>
    openings.filter((one) => one.parent === id).map((one) => allOf(one.id)).reduce(sum, played.get(id) ?? nothing)
  const gamesIn = (id: number): number => Object.values(allOf(id)).reduce((total, games) => total + games, 0)
  return branchesOf(parent).map(({ id, name, parent: pid }) => ({
    id, name, pid, kid: 0, hasChild: branchesOf(id).length > 0 ? 1 : 0, nums: wdlOf(allOf(id), role), selfNums: wdlOf(played.get(id) ?? nothing, role),
  }))
}

function sum(one: Endings, other: Endings): Endings {
  return { red: one.red + other.red, draw: one.draw + other.draw, black: one.black + other.black }
}
