import { recordRowTitle, type RecordRowVm } from '@/components/records/record-row'
import { normalizeShareCard, type ShareCard } from '@/core/protocol/share-card'
import { defaultShareImage } from '@/services/share/share-info'

interface Similarities {
  round: number
  /** How much of each side's play was an engine's, in percent. */
  redAi?: unknown
  blackAi?: unknown
}

/** What can be sent in a chat. */
export interface ContentPickItem {
  id: string
  title: string
  sub: string
  image: string
  card: ShareCard
}

function percent(rate: unknown): string {
  const number = Number(rate ?? Number.NaN)
  return number >= 0 && Number.isFinite(number) ? `${Math.round(number)}%` : ''
}

export function recordCardDesc({ round, redAi, blackAi }: Similarities): string {
  const [red, black] = [percent(redAi), percent(blackAi)]
  const rates = red || black ? `${red || '-'} VS ${black || '-'}` : '暂无'
  return `${round > 0 ? `${round}回合，` : ''}AI吻合度：${rates}`
}

export function recordPickItem(row: RecordRowVm): ContentPickItem {
  const { title, sub } = recordRowTitle(row)
  const image = defaultShareImage
  return { id: row.id, title, sub, image, card: normalizeShareCard({ kind: 'chess', id: row.id, title, desc: recordCardDesc(row), image }) }
}
