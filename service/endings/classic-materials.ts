import { endingCatalog } from '@/rules/endings/catalog'
import { armiesOfCode } from '@/rules/endings/material-code'
import { materialOf, materialsBelow, positionBound, type Material } from './material'

const found = new Map<string, Material>()

/** The materials of the classic endings and of all that they can lead to, the smallest first: each stands behind those that it needs. */
export const classicMaterials: readonly Material[] = endingCatalog
  .flatMap(({ code }) => {
    const armies = armiesOfCode(code)
    return armies ? withAllBelow(materialOf(armies.red, armies.black)) : []
  })
  .sort((one, other) => positionBound(one) - positionBound(other))

export function isClassic(material: Material): boolean {
  return found.has(material.join())
}

/** Those that weren't found before. */
function withAllBelow(material: Material): Material[] {
  if (isClassic(material)) return []
  found.set(material.join(), material)
  return [material, ...materialsBelow(material).flatMap(withAllBelow)]
}
