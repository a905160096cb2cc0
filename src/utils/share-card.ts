/*
 * Turns the JSON text of a chat message into a share card, or into null when it is ordinary text.
 * Parsing and the chat preview both go through one validator, which builds a new object from known
 * fields, so a peer's additional fields are dropped and long texts are cut.
 */
import { isPlainObject, record, type PlainObject } from '@/core/json'

/** What a card can point to, as the chat names it. */
export const shareCardKindLabels = {
  chess: '棋谱',
  lesson: '课程',
  teacher: '讲师',
  player: '棋手',
  user: '名片',
  association: '棋社',
  event: '赛事',
  post: '帖子',
  endgame: '残局',
  room: '对局',
  app: '邀请',
} as const

export type ShareCardKind = keyof typeof shareCardKindLabels

/** Travels as the JSON text of a chat message. */
export interface ShareCard {
  v: 1
  kind: ShareCardKind
  id: string
  title: string
  desc: string
  image: string
  link: string
  extra?: Record<string, string>
}

const longestText = 2064

function clipText(value: unknown, limit: number): string {
  return String(value ?? '').trim().slice(0, limit)
}

/** The card in a peer's message, or null: then it is plain text. */
export function parseShareCard(input: unknown): ShareCard | null {
  if (isPlainObject(input)) return validateShareCard(input)
  const text = String(input ?? '')
  // Cheap tests come first, so that ordinary messages and overlong ones never reach the JSON
  // parser.
  if (text.length <= 10 || text.length > longestText || !text.startsWith('{') || !text.includes('"kind"')) return null
  try {
    const card: unknown = JSON.parse(text)
    return isPlainObject(card) ? validateShareCard(card) : null
  } catch {
    return null
  }
}

export function shareCardPreviewText(text: string): string {
  const card = parseShareCard(text)
  // A card without a title shows its kind: "room" gives "[分享] 对局".
  return card ? `[分享] ${card.title || shareCardKindLabels[card.kind]}` : text
}

function validateShareCard(card: PlainObject): ShareCard | null {
  const { kind } = card
  // A version sent as "1" passes too; the result carries the number 1.
  if (Number(card.v) !== 1 || !isKind(kind)) return null
  const extra = Object.entries(record(card.extra))
    .filter(([, value]) => typeof value === 'string' || typeof value === 'number')
    .map(([key, value]) => [key, clipText(value, 64)])
  return {
    v: 1,
    kind,
    id: clipText(card.id, 64),
    title: clipText(card.title, 80),
    desc: clipText(card.desc, 200),
    image: clipText(card.image, 512),
    link: clipText(card.link, 1024),
    ...(extra.length > 0 && { extra: Object.fromEntries(extra) }),
  }
}

function isKind(kind: unknown): kind is ShareCardKind {
  // Only own keys count, since "constructor" would otherwise be found on the prototype and pass as
  // a kind.
  return typeof kind === 'string' && Object.hasOwn(shareCardKindLabels, kind)
}
