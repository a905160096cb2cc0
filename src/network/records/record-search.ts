import { positive } from '@/core/json'
import type { GameSearch } from '@/core/protocol/library'
import type { Side } from '@/rules/board'

/** What to look for among the games of the library; what is empty doesn't count. */
export interface RecordSearchForm {
  page?: number
  /** A part of the name of a game, a player, an event or an opening. */
  keyword?: string
  player1?: string
  player2?: string
  /** What the first player has; "" is either. */
  player1Side?: Side | ''
  competeName?: string
  chessName?: string
  /** Unix seconds. */
  beginTime?: number | null
  overTime?: number | null
  eventid?: number | string
  group?: string
  round?: string
  playerid?: number | string
  /** Only his games against this one. */
  vsPlayerid?: number | string
}

/** The body of `searchChess`: fields without a value don't travel. */
export function buildRecordSearchQuery(form: RecordSearchForm): GameSearch {
  const [playerid, vsPlayerid] = [number(form.playerid), number(form.vsPlayerid)]
  return {
    page: number(form.page) ?? 1,
    psize: 20,
    status: 1,
    keyword: text(form.keyword),
    ...playerNames(form),
    competeName: text(form.competeName),
    chessName: text(form.chessName),
    beginTime: number(form.beginTime),
    overTime: number(form.overTime),
    eventid: number(form.eventid),
    group: text(form.group),
    round: text(form.round),
    playerid,
    vsPlayerid: playerid && vsPlayerid !== playerid ? vsPlayerid : undefined,
  }
}

function playerNames({ player1, player2, player1Side }: RecordSearchForm) {
  const [first, second] = [text(player1), text(player2)]
  if (player1Side === 'red') return { redName: first, blackName: second }
  if (player1Side === 'black') return { redName: second, blackName: first }
  return { name1: first, name2: second }
}

function text(value = ''): string | undefined {
  return value.trim() || undefined
}

function number(value: unknown): number | undefined {
  return positive(value) || undefined
}
