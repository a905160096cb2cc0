interface Described {
  teacher: string
  totalson: number
  /** The share of good ratings, 0 to 1. */
  score: number
}

/** What the card of a lesson says below its title. */
export function lessonCardDesc({ teacher, totalson, score }: Described): string {
  const percent = Math.round(100 * score)
  return [teacher.trim(), totalson > 0 && `共${totalson}节`, percent > 0 && `${percent}%好评`].filter(Boolean).join(' · ')
}
