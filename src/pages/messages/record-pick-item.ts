/*
 * Maps a record row to an entry with title, subtitle and picture, plus the normalized card that is
 * sent. Entry and card share the row's id, title and default picture, so what is picked looks like
 * what arrives.
 */
import { recordCardDesc } from '@/components/records/record-card'
import { recordRowTitle, type RecordRowVm } from '@/components/records/record-row'
import { normalizeShareCard, type ShareCard } from '@/core/protocol/share-card'
import { defaultShareImage } from '@/services/share/share-info'

/** What can be sent in a chat. */
export interface ContentPickItem {
  id: string
  title: string
  sub: string
  image: string
  card: ShareCard
}

export function recordPickItem(row: RecordRowVm): ContentPickItem {
  const { title, sub } = recordRowTitle(row)
  const image = defaultShareImage
  return { id: row.id, title, sub, image, card: normalizeShareCard({ kind: 'chess', id: row.id, title, desc: recordCardDesc(row), image }) }
}
