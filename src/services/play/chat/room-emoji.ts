const families = { face: 21, hand: 8, others: 10, kitten: 10 }

/** What can be sent in a room as a picture. */
export const roomEmojiNames: readonly string[] = Object.entries(families).flatMap(([family, count]) =>
  Array.from({ length: count }, (_, index) => `${family}-${String(index + 1).padStart(2, '0')}`))

/** "" for whatever is none of ours: the name may come from another user. */
export function emojiImagePath(name: string): string {
  const known = name.toLowerCase()
  return roomEmojiNames.includes(known) ? `/static/velk-emoji/${known}.png` : ''
}

/** A line whose name begins so carries an emoji. */
export function isEmojiLine({ name }: { name: string }): boolean {
  return name.toLowerCase().startsWith('img')
}
