import { numberOf, record, textOf, type FieldsOf } from '@/core/json'
import type { AiPlayer, LibraryPlayer, Opponent, Standing } from '@/core/protocol/library'
import { parseStatNumber } from '@/utils/stat-number'

export type PlayerRow = ReturnType<typeof normalizePlayerRow>

/** A player of the library; `engine` is -1 when his strength isn't known. */
export function normalizePlayerRow(row: FieldsOf<LibraryPlayer>) {
  return {
    id: textOf(row.id),
    photo: textOf(row.photo).trim(),
    playername: textOf(row.playername).trim(),
    playerlevel: textOf(row.playerlevel).trim(),
    chesssum: numberOf(row.chesssum),
    followsum: numberOf(row.followsum),
    engine: parseStatNumber(row.engine),
  }
}

export type AiPlayerRow = ReturnType<typeof normalizeAiPlayerRow>

export function normalizeAiPlayerRow(row: FieldsOf<AiPlayer>) {
  return {
    uid: textOf(row.uid),
    avatar: textOf(row.avatar).trim(),
    nickname: textOf(row.nickname).trim(),
    strengthname: textOf(row.strengthname).trim(),
    strength: textOf(row.strength),
    winrate: shareOf(row.winrate),
    engineinte: parseStatNumber(row.engineinte),
    totalnum: textOf(row.totalnum),
  }
}

/** How a player did against one opponent; `rate` is the share of his wins, null when there is none to tell. */
export type OpponentRow = ReturnType<typeof normalizeOpponentRow>

export function normalizeOpponentRow(row: FieldsOf<Opponent>) {
  return {
    oppid: textOf(row.oppid).trim(),
    playername: textOf(row.playername).trim(),
    playerlevel: textOf(row.playerlevel).trim(),
    photo: textOf(row.photo).trim(),
    /** He has a page of his own. */
    hasPage: numberOf(row.oppstatus) === 1,
    net: Math.trunc(numberOf(row.net)),
    ...scoreOf(row),
    red: scoreOf(row.red),
    black: scoreOf(row.black),
  }
}

export type Score = ReturnType<typeof scoreOf>

function scoreOf(value: unknown) {
  const row = record<Standing>(value)
  const count = (field: keyof Standing) => Math.trunc(numberOf(row[field]))
  const total = count('total')
  return { total, win: count('win'), draw: count('draw'), loss: count('loss'), rate: total > 0 ? shareOf(row.rate) : null }
}

/** null for what is missing or no number. */
function shareOf(value: unknown): number | null {
  const number = textOf(value).trim() === '' ? Number.NaN : Number(value)
  return Number.isFinite(number) ? number : null
}
