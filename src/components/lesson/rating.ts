import { textOf, type FieldsOf } from '@/core/json'

interface Rated {
  /** The mean grade. */
  score5: string
  /** The share of good ratings, with its sign. */
  rate: string
}

/** How a teacher is rated, in words. */
export function lessonRatingText({ score5, rate }: FieldsOf<Rated>, separator = ':', label = '好评率'): string {
  const grade = textOf(score5).trim()
  if (!grade) return `${label}${separator}${textOf(rate).trim() || '—'}`
  const number = Number(grade)
  return `评分${separator}${Number.isFinite(number) ? number.toFixed(1) : grade}`
}
