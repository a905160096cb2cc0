import { isSelfMade, playedTitle } from '@/components/records/record-row'
import { memberOf, numberOf, textOf, type FieldsOf } from '@/core/json'
import { originLibrary, originOfRoom, type ChessData, type RecordOrigin, type RecordTags } from '@/core/protocol/records'
import { recordResultOf } from '@/records/game-record'
import type { Side } from '@/rules/board'
import { resolveMediaUrl } from '@/utils/pictures/media-url'

type Data = FieldsOf<ChessData & { eventName: string; event_name: string }>

/** "" is not known. */
export interface RecordPlayer {
  name: string
  avatar: string
  strength: string
  uid: string
}

/** What a page tells about a stored record, beside its moves. */
export interface RecordSummary {
  title: string
  event: string
  /** Unix seconds, 0 for none. */
  addtime: number
  result: RecordTags['result']
  sourceName: string
  /** null where the record tells of no players. */
  players: Record<Side, RecordPlayer> | null
}

/** Of which players are known, also without names. */
const playedOrigins: readonly RecordOrigin[] = [...Object.values(originOfRoom), originLibrary]

export function toRecordSummary(data: Data): RecordSummary {
  const text = (value: unknown) => textOf(value).trim()
  const players = {
    red: {
      name: text(data.redname), avatar: resolveMediaUrl(data.redavatar), strength: text(data.redStrengthName), uid: text(data.reduid),
    },
    black: {
      name: text(data.blackname), avatar: resolveMediaUrl(data.blackavatar), strength: text(data.blackStrengthName), uid: text(data.blackuid),
    },
  }
  const hasPlayers = memberOf(playedOrigins, numberOf(data.onlinesource)) !== undefined || players.red.name !== '' || players.black.name !== ''
  return {
    title: text(data.title),
    event: text(data.eventName ?? data.event_name),
    addtime: numberOf(data.addtime),
    result: `${recordResultOf(numberOf(data.result))}`,
    sourceName: sourceNameOf(data),
    players: hasPlayers ? players : null,
  }
}

function sourceNameOf(data: Data): string {
  if (numberOf(data.source) === 2) return playedTitle(data) || '棋力评测'
  return isSelfMade(data) ? '棋友创建' : '官方账号'
}

/** The side that the user had; null when he didn't play. */
export function viewSideForUser({ reduid, blackuid }: FieldsOf<ChessData>, uid: string): Side | null {
  if (!uid) return null
  if (textOf(reduid) === uid) return 'red'
  return textOf(blackuid) === uid ? 'black' : null
}
