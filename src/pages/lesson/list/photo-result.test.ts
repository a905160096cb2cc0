/*
 * Takes boards through `classifyPosition`, `matchCategory` and `photoText`, as the photo search
 * does, and checks the category and the words against a small shop.
 */
import { expect, it } from 'vitest'
import { parseFenBoard, startBoardFen } from '@/rules/fen'
import { classifyPosition } from '@/rules/position-class'
import { matchCategory, photoText } from './photo-result'

const one = (id: number, name: string, isAll = false) => ({ id, name, isAll, ico: '', second: [] })
/**
 * The first name becomes the `isAll` entry with its parent's id, which `matchCategory` has to
 * skip; the next one counts up, so 中砲 对顺炮 has id 101.
 */
const kind = (id: number, name: string, ...second: string[]) => ({ ...one(id, name), second: second.map((family, index) => one(id + index, family, index === 0)) })
const shop = [one(0, '全部开局', true), kind(100, '开局大全', '全部', '中砲 对顺炮'), kind(200, '象棋残局', '全部')]
const facingCannons = 'rnbakabnr/9/1c2c4/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR'

// The shop has nothing for 中局, hence the undefined name.
it.for([
  [facingCannons, '中砲 对顺炮', '识别为：中炮对顺炮 · 开局', '已按「中砲 对顺炮」筛选课程'],
  [startBoardFen, '开局大全', '识别为：开局局面', '已按「开局大全」筛选课程'],
  ['4k4/9/9/9/9/9/9/9/9/R3K4', '象棋残局', '残局：车对光将', '已按「象棋残局」为你推荐课程，也可直接复盘'],
  ['r1bakab1r/9/9/p1p1p1p1p/9/9/P1P1P1P1P/9/9/R1BAKAB1R', undefined, '识别为：中局局面', '中局结构已散，为你推荐中局课程，建议直接复盘'],
] as const)('finds the kind of lessons for a position, and its words: %s', ([fen, name, title, sub]) => {
  const position = classifyPosition(parseFenBoard(fen))
  const category = matchCategory(position, shop)
  expect(category?.name).toBe(name)
  expect(photoText(position, category?.name ?? '')).toEqual({ title, sub })
})
