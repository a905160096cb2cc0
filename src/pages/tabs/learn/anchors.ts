import type { DaySection } from '@/network/lessons/learn-rows'
import type { LearnHomeFeature } from './home'

/** What every day's section begins with, and nobody needs to read. */
const dayWords = ['每日', 'Zanqo']

export function dayTitle({ recName }: DaySection, index: number): string {
  return dayWords.reduce((title, word) => title.replace(word, ''), recName).trim() || `推荐${index + 1}`
}

/** The sections of the page that one can jump to, by the first two characters of their names. */
export function anchorTabs({ home, lessons }: Pick<LearnHomeFeature, 'home' | 'lessons'>) {
  return [
    ...home.recommendList.map(({ title }, index) => ({ id: `la-rec${index}`, name: title })),
    ...(home.teacherList.length ? [{ id: 'la-teach', name: '讲师' }] : []),
    ...lessons.map(({ recName }, index) => ({ id: `la-day${index}`, name: recName || '推荐' })),
  ].map(({ id, name }) => ({ id, name: [...name].slice(0, 2).join('') }))
}
