import { lineupBound, mostAlike } from './lineups'

/** The armies of a material, without their generals; the one with more line-ups comes first. */
export type Material = readonly [first: string, second: string]

export function materialOf(one: string, other: string): Material {
  const difference = lineupBound(one) - lineupBound(other)
  return difference > 0 || (difference === 0 && one <= other) ? [one, other] : [other, one]
}

/** The same with one piece less, each once. */
export function materialsBelow([first, second]: Material): Material[] {
  return [
    ...[...new Set(first)].map((letter) => materialOf(first.replace(letter, ''), second)),
    ...[...new Set(second)].map((letter) => materialOf(first, second.replace(letter, ''))),
  ]
}

/** As many positions it has at most, each a byte of its table; half of those of each side to move are mirror images. */
export function positionBound([first, second]: Material): number {
  return lineupBound(first) * lineupBound(second)
}

const mostLineups = 300_000

/** Whether the tables of a material stay within so many positions. */
export function isSolvable(material: Material, mostPositions: number): boolean {
  const isNarrow = material.every((letters) =>
    [...letters].every((letter) => letters.split(letter).length - 1 <= mostAlike) && lineupBound(letters) <= mostLineups)
  return isNarrow && positionBound(material) <= mostPositions
}
