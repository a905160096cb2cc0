import { reactive } from 'vue'
import type { RecordSearchForm } from '@/network/records/record-search'
import type { Side } from '@/rules/board'
import { formatDateTime } from '@/utils/dates'

export type AdvancedSearch = ReturnType<typeof useAdvancedSearch>

/** Numbers as texts, "" where nothing is chosen; months begin with "0". */
interface Fields {
  player1: string
  side1: Side | ''
  player2: string
  side2: Side | ''
  beginYear: string
  beginMonth: string
  overYear: string
  overMonth: string
  eventName: string
  chessName: string
}

const otherSide = { red: 'black', black: 'red', '': '' } as const

/** The first or the last second of a month in Unix seconds; a year without a month is meant whole. */
export function monthBoundTime(year: string, month: string, bound: 'begin' | 'over'): number | null {
  if (!year) return null
  const first = month ? Number(month) : bound === 'begin' ? 0 : 11
  const start = new Date(Number(year), bound === 'begin' ? first : first + 1, 1).getTime() / 1000
  return bound === 'begin' ? start : start - 1
}

/** What was looked for, in a line. */
export function searchText({ keyword, player1, player2, player1Side = '', competeName, chessName, beginTime, overTime }: RecordSearchForm): string {
  const sideNames = { red: '执红', black: '执黑', '': '' }
  const time = [beginTime && `${formatDateTime(beginTime, 'YYYY-MM')}起`, overTime && `${formatDateTime(overTime, 'YYYY-MM')}止`]
  const players = [player1 && player1 + sideNames[player1Side], player2 && player2 + sideNames[otherSide[player1Side]]]
  return [keyword, ...players, ...time, competeName, chessName].filter(Boolean).join(' · ') || '全部棋谱'
}

/** Games by their players, their time and their names. Choices that contradict the newest one go. */
export function useAdvancedSearch() {
  const fields: Fields = reactive({
    player1: '', side1: '', player2: '', side2: '', beginYear: '', beginMonth: '', overYear: '', overMonth: '', eventName: '', chessName: '',
  })

  return {
    fields,
    setSide1: (side: Side | '') => void Object.assign(fields, { side1: side, side2: otherSide[side] }),
    setSide2: (side: Side | '') => void Object.assign(fields, { side1: otherSide[side], side2: side }),
    /** Answers whether the end had to go. */
    setBeginYear(year: string): boolean {
      fields.beginYear = year
      const isLate = Boolean(year && fields.overYear) && year > fields.overYear
      if (isLate) Object.assign(fields, { overYear: '', overMonth: '' })
      return isLate
    },
    /** Answers whether the beginning had to go. */
    setOverYear(year: string): boolean {
      fields.overYear = year
      const isEarly = Boolean(year && fields.beginYear) && year < fields.beginYear
      if (isEarly) Object.assign(fields, { beginYear: '', beginMonth: '' })
      return isEarly
    },
    /** null: the time ends before it begins. */
    form(): RecordSearchForm | null {
      const beginTime = monthBoundTime(fields.beginYear, fields.beginMonth, 'begin')
      const overTime = monthBoundTime(fields.overYear, fields.overMonth, 'over')
      if (beginTime !== null && overTime !== null && beginTime > overTime) return null
      const { player1, player2, side1: player1Side, eventName: competeName, chessName } = fields
      return { player1, player2, player1Side, competeName, chessName, beginTime, overTime }
    },
  }
}
