/** In the order of the list. */
type Blocks<T> = readonly (readonly T[])[]

/** A block that grows is drawn anew with each message. */
const largest = 50

/**
 * Cuts a list that grows at both ends into blocks, of which those without a change stay the same objects: views needn't
 * look into them.
 */
export function cutIntoBlocks<T>(list: readonly T[], before: Blocks<T>): Blocks<T> {
  const here = new Set(list)
  const kept = before
    .map((block) => (block.every((one) => here.has(one)) ? block : block.filter((one) => here.has(one))))
    .filter((block) => block.length > 0)
  const last = kept.at(-1)
  if (!last) return list.length > 0 ? [list] : []
  const older = list.slice(0, list.findIndex((one) => one === kept[0]?.[0]))
  const newer = list.slice(older.length + kept.flat().length)
  const all = older.length > 0 ? [older, ...kept] : kept
  if (newer.length === 0) return all
  return last.length < largest ? [...all.slice(0, -1), [...last, ...newer]] : [...all, newer]
}
