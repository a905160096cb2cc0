import { numberOf, record, textOf } from '@/core/json'
import type { TableRow } from '@/core/protocol/room'
import { resolveMediaUrl } from '@/utils/pictures/media-url'

export interface DuelSide {
  name: string
  avatar: string
  /** "" when he has none yet. */
  rank: string
  /** 1 red, 2 black. */
  role: number
}

/** A running game as the lists show it: two players, facing each other. */
export interface DuelRow {
  roomID: string
  left: DuelSide
  right: DuelSide
  /** How many watch. */
  pgNum: number
}

const noRank = '暂无级别'

/** Games with an empty seat are left out. */
export function buildDuelRows(tables: readonly TableRow[]): DuelRow[] {
  return tables.flatMap(({ roomID, players, pgNum }) => {
    const id = textOf(roomID).trim()
    const [one, other] = players
    if (!id || !one?.uid || !other?.uid) return []
    return [{ roomID: id, left: buildDuelSide(one, '红方'), right: buildDuelSide(other, '黑方'), pgNum: numberOf(pgNum) }]
  })
}

export function buildDuelSide(player: TableRow['players'][0], placeholder: string): DuelSide {
  const { nickname, avatar, strengthname, role } = record<NonNullable<typeof player>>(player)
  const rank = textOf(strengthname).trim()
  return { name: textOf(nickname).trim() || placeholder, avatar: resolveMediaUrl(avatar), rank: rank === noRank ? '' : rank, role: numberOf(role) }
}
