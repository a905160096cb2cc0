import type { CategoryRow } from '@/core/protocol/lessons'
import { categories as sources } from './courses/categories'
import { difficulties as names } from './courses/source'

/** Families follow their category: 100 is the first one, 101 its first family. */
export const categories: readonly (Pick<CategoryRow, 'id' | 'name'> & { second: Pick<CategoryRow, 'id' | 'name'>[] })[] = sources.map(({ name, families }, index) => {
  const id = 100 * (index + 1)
  return { id, name, second: families.map((family, place) => ({ id: id + place + 1, name: family })) }
})

export const difficulties = names.map((name, index) => ({ diff: index + 1, name }))

export function difficultyName(difficulty: number): string {
  return difficulties.find(({ diff }) => diff === difficulty)?.name ?? ''
}

/** The categories and families with this word in their names. */
export function categoriesNamed(word: string): number[] {
  return categories.flatMap((category) => [category, ...category.second]).filter(({ name }) => name.includes(word)).flatMap(({ id }) => withFamilies(id))
}

/** A category with its families. */
export function withFamilies(id: number): number[] {
  return [id, ...(categories.find((one) => one.id === id)?.second.map((family) => family.id) ?? [])]
}
