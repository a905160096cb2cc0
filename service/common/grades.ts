import type { Grade } from '@/core/protocol/game-rules'

function grades(...rows: [name: string, amount: number][]): readonly Grade[] {
  return rows.map(([name, amount]) => ({ name, amount }))
}

/** Rated play. */
export const strengthGrades = grades(
  ['十级棋士', 0], ['九级棋士', 700], ['八级棋士', 800], ['七级棋士', 900], ['六级棋士', 1000], ['五级棋士', 1100], ['四级棋士', 1200],
  ['三级棋士', 1300], ['二级棋士', 1400], ['一级棋士', 1500], ['业余一段', 1600], ['业余二段', 1700], ['业余三段', 1800], ['业余四段', 1900],
  ['业余五段', 2000], ['业余六段', 2100], ['业余七段', 2200], ['业余八段', 2350], ['业余九段', 2500],
)

/** Games against the computer. */
export const integralGrades = grades(
  ['童生', 0], ['秀才', 100], ['举人', 300], ['贡士', 600], ['进士', 1000], ['探花', 1600], ['榜眼', 2400], ['状元', 3500],
)

/** How strong somebody's moves are by the engine's judgement. */
export const engineGrades = grades(['入门', 1], ['初级', 2], ['中级', 3], ['高级', 4], ['专家', 5], ['大师', 6], ['特级大师', 7], ['棋圣', 8])

/** The highest grade that the amount earns. */
export function gradeOf(list: readonly Grade[], amount: number): string {
  return (list.filter((grade) => amount >= grade.amount).at(-1) ?? list[0])?.name ?? ''
}
