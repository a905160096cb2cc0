/*
 * Turns a game record row into something that can be picked for a chat, and later fills in the
 * card of the one picked. The first step uses only what the row holds, so it needs no request. The
 * second asks the service for the whole game and rebuilds the card with its rounds and both
 * similarity figures.
 */
import { recordCardDesc } from '@/components/records/record-card'
import { recordRoundCount, recordRowTitle, type RecordRowVm } from '@/components/records/record-row'
import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import type { ChessData } from '@/core/protocol/records'
import { normalizeShareCard, type ShareCard } from '@/core/protocol/share-card'
import { dataOf } from '@/network/api/api-reply'
import { defaultShareImage } from '@/services/share/share-info'
import { ensureSocketConnected, recordService } from '@/wiring'
import type { ContentPickItem } from './content-picks'

export function recordPickItem(row: RecordRowVm): ContentPickItem {
  const { title } = recordRowTitle(row)
  return { card: normalizeShareCard({ kind: 'chess', id: row.id, title, desc: recordCardDesc(row), image: defaultShareImage }), record: row }
}

/** Adds how well both sides played, where the service tells it. */
export async function completeRecordCard(card: ShareCard): Promise<ShareCard> {
  // Every failure, from connecting to reading the reply, ends in the catch, so the caller gets the
  // plain card back and can still send it.
  try {
    await ensureSocketConnected()
    const { chessdata } = dataOf(await recordService.getChess({ chessid: card.id }))
    if (!isPlainObject(chessdata)) return card
    const { title, moves, movesLength, redenginesimilar: redAi, blackenginesimilar: blackAi } = record<ChessData>(chessdata)
    // A length of 0 counts as missing, and the rounds are then counted from the moves.
    const round = numberOf(movesLength) || recordRoundCount(moves)
    // The card's own title wins; the service's is used only when the card has none.
    return normalizeShareCard({ ...card, title: card.title || textOf(title).trim(), desc: recordCardDesc({ round, redAi, blackAi }) })
  } catch {
    return card
  }
}
