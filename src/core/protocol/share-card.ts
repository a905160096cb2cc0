import { isKeyOf, isPlainObject, record, type FieldsOf, type PlainObject } from '../json'
import { appDisplayName, homeRoute } from '../product'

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

const limits = { id: 64, title: 80, desc: 200, image: 512, link: 1024, extra: 64 }
const shareCardMaxLength = 2000
const longestText = 2064
/** What remains of the title where even a card without description and link is too long. */
const shortTitle = 20

export const shareIdPattern = /^[\w-]{1,64}$/
const shareModePattern = /^[a-z_]{1,20}$/

/** Lengths count as JavaScript does; half a character, which no address can hold, goes. */
export function clipText(value: unknown, limit: number): string {
  return String(value ?? '').trim().slice(0, limit).replace(/\p{Cs}/gu, '')
}

export interface ShareCardParts {
  kind: ShareCardKind
  id?: unknown
  title?: unknown
  desc?: unknown
  image?: unknown
  link?: unknown
  extra?: Readonly<PlainObject>
}

/** A card of one's own; one without a title is called after the app. */
export function normalizeShareCard({ kind, extra = {}, ...parts }: ShareCardParts): ShareCard {
  const isNamed = ([key, value]: [string, unknown]) => /^[A-Za-z_]\w{0,31}$/.test(key) && value !== undefined && value !== null && value !== ''
  const card = clipped(kind, parts, Object.entries(extra).filter(isNamed))
  return { ...card, title: card.title || appDisplayName }
}

/** Gives up what matters least until the text is short enough. */
export function serializeShareCard({ v, kind, id, title, desc, image, link, extra }: ShareCard): string {
  const write = (changes: Partial<ShareCard>) => JSON.stringify({ v, kind, id, title, desc, image, link, extra, ...changes })
  const shorter = [{}, { desc: '' }, { desc: '', link: '' }].map(write)
  return shorter.find((text) => text.length <= shareCardMaxLength) ?? write({ desc: '', link: '', title: title.slice(0, shortTitle), image: '' })
}

/** The card in a peer's message, or null: then it is plain text. */
export function parseShareCard(input: unknown): ShareCard | null {
  if (isPlainObject(input)) return validateShareCard(input)
  const text = String(input ?? '')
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
  return card ? `[分享] ${card.title || shareCardLabel(card)}` : text
}

/** What a card is, in a word. */
export function shareCardLabel({ kind, extra }: Pick<ShareCard, 'kind' | 'extra'>): string {
  if (kind !== 'app') return shareCardKindLabels[kind]
  const openings = sharedOpeningsOf(extra)
  if (openings) return openingPages[openings].label
  return positionOf(extra) ? '局面' : shareCardKindLabels.app
}

/** Whatever came from outside: an empty title stays empty. */
function validateShareCard(card: PlainObject): ShareCard | null {
  const { kind } = card
  if (Number(card.v) !== 1 || !isKeyOf(shareCardKindLabels, kind)) return null
  return clipped(kind, card, Object.entries(record(card.extra)).filter(([, value]) => typeof value === 'string' || typeof value === 'number'))
}

function clipped(kind: ShareCardKind, card: Omit<ShareCardParts, 'kind' | 'extra'>, extra: [string, unknown][]): ShareCard {
  return {
    v: 1,
    kind,
    id: clipText(card.id, limits.id),
    title: clipText(card.title, limits.title),
    desc: clipText(card.desc, limits.desc),
    image: clipText(card.image, limits.image),
    link: clipText(card.link, limits.link),
    ...(extra.length > 0 && { extra: Object.fromEntries(extra.map(([key, value]) => [key, clipText(value, limits.extra)])) }),
  }
}

/** A room, for somebody who is to come; null where it can't be named. */
export function roomShareCard(roomID: unknown, mode: unknown): Pick<ShareCard, 'kind' | 'id' | 'extra'> | null {
  const [id, text] = [String(roomID ?? '').trim(), String(mode ?? '').trim()]
  return shareIdPattern.test(id) && shareModePattern.test(text) ? { kind: 'room', id, extra: { mode: text } } : null
}

const boardHalf = '[1-9kabnrcp]+(?:/[1-9kabnrcp]+){4}'
const positionPattern = new RegExp(`^(${boardHalf})/(${boardHalf}) ([wb])$`, 'i')

/**
 * A position travels with the card of the app: to an app that doesn't look for it this is an invitation.
 * Half a board is what a field can hold.
 */
function positionExtra(position: unknown): ShareCard['extra'] {
  const [, black, red, mover] = positionPattern.exec(String(position)) ?? []
  return mover ? { black, red, mover } : undefined
}

function positionOf({ black, red, mover }: ShareCard['extra'] = {}): string | null {
  const position = `${black}/${red} ${mover}`
  return positionPattern.test(position) ? position : null
}

/** Whose invitation it is, "" for nobody's. */
export function inviterOf({ parentid = '' }: Readonly<Record<string, string>> = {}): string {
  return /^[1-9]\d{0,14}$/.test(parentid) ? parentid : ''
}

/** Openings travel with the card of the app, too, by the type of their share. */
const openingPages = {
  tree: { label: '开局', page: '/pages/practice/tree' },
  education: { label: '私教', page: '/pages/practice/guide' },
} as const

export type SharedOpenings = keyof typeof openingPages

export function sharedOpeningsOf({ openings }: ShareCard['extra'] = {}): SharedOpenings | null {
  return isKeyOf(openingPages, openings) ? openings : null
}

/** Whose games they are. What a user does wrong is for nobody else: whoever gets his tutor opens his own. */
function openingsExtra({ type, cateType, infoUid, role }: FieldsOf<SharePayload>): ShareCard['extra'] {
  if (!isKeyOf(openingPages, type)) return undefined
  const isOwn = type === 'education' && cateType === 'user_s'
  const facts = Object.entries({ openings: type, cateType, role, infoUid: isOwn ? '' : infoUid })
  return Object.fromEntries(facts.flatMap(([name, value]) => (value ? [[name, clipText(value, limits.extra)]] : [])))
}

type PathOf = (card: Pick<ShareCard, 'id' | 'title'> & { extra: NonNullable<ShareCard['extra']> }) => string | null

const withId = (page: string): PathOf => ({ id }) => (shareIdPattern.test(id) ? page + id : null)

const paths: Readonly<Record<ShareCardKind, PathOf>> = {
  chess: withId('/pages/manual/detail?chessid='),
  lesson: withId('/pages/lesson/detail?id='),
  teacher: withId('/pages/lesson/teacher-detail?id='),
  player: withId('/pages/manual/player-detail?id='),
  user: withId('/pages/user/profile?infoUid='),
  association: withId('/pages/association/detail?number='),
  event({ id, title }) {
    return shareIdPattern.test(id) ? `/pages/world/event-detail?eventId=${id}${title && `&name=${encodeURIComponent(title)}`}` : null
  },
  post: withId('/pages/lesson/post-detail?id='),
  endgame({ extra: { series = '', level = '' } }) {
    return shareIdPattern.test(series) && shareIdPattern.test(level) ? `/pages/practice/endgame-play?series=${series}&level=${level}` : null
  },
  room({ id, extra: { mode = '' } }) {
    if (!shareIdPattern.test(id) || !shareModePattern.test(mode)) return null
    // Friends may take a free seat; everybody else's games are only watched.
    return `/pages/play/room?mode=${mode}&roomID=${id}${mode === 'hydz' ? '' : '&role=3'}`
  },
  app({ title, extra }) {
    const position = positionOf(extra)
    const openings = sharedOpeningsOf(extra)
    if (openings) {
      const { cateType, role, infoUid } = extra
      const query = Object.entries({ cateType, role, infoUid, name: title, fen: position })
      return `${openingPages[openings].page}?${query.flatMap(([name, value]) => (value ? `${name}=${encodeURIComponent(value)}` : [])).join('&')}`
    }
    if (position) return `/pages/analyse/index?fen=${encodeURIComponent(position)}`
    return inviterOf(extra) ? `${homeRoute}?parentid=${inviterOf(extra)}` : homeRoute
  },
}

/** The page of the app that shows what the card points to; null when there is none. */
export function resolveShareCardPath({ kind, id, title, extra = {} }: Pick<ShareCard, 'kind' | 'id' | 'title' | 'extra'>): string | null {
  return paths[kind]({ id, title, extra })
}

/** What the service needs to describe what is shared; each type of share has its own id among them. */
interface SharedFields {
  chessid?: unknown
  lessonid?: unknown
  teacherid?: unknown
  playerid?: unknown
  /** A person, or whose games a tree of openings holds. */
  infoUid?: unknown
  number?: unknown
  eventId?: unknown
  postid?: unknown
  /** These two name a room. */
  roomID?: unknown
  mode?: unknown
  /** Which tree, and for which side. */
  cateType?: unknown
  role?: unknown
  /** What the page calls it. */
  name?: unknown
  fen?: unknown
}

type Target = readonly [kind: ShareCardKind, idField?: keyof SharedFields]

const playedGame = ['chess', 'chessid'] as const
/** What each type of share points to, and the field that holds its id. */
const targets = {
  chess: playedGame,
  analyse: playedGame,
  qlcp: playedGame,
  hydz: playedGame,
  ai_guan: playedGame,
  ai_index: playedGame,
  man_machine: playedGame,
  tree: ['app'],
  education: ['app'],
  lesson: ['lesson', 'lessonid'],
  teacher: ['teacher', 'teacherid'],
  player: ['player', 'playerid'],
  self_page: ['user', 'infoUid'],
  association: ['association', 'number'],
  competition: ['event', 'eventId'],
  index_vsko: ['post', 'postid'],
} as const satisfies Record<string, Target>

/** What a page shares. */
export interface SharePayload extends SharedFields {
  type: keyof typeof targets
}

/** Without their id these are shares of the app itself. */
const kindsOfApp: readonly ShareCardKind[] = ['chess', 'post']

/** What the card of a share points to: the app itself where nothing else is named. The service reads what apps of any age send. */
export function shareCardTarget(payload: FieldsOf<SharePayload>): Pick<ShareCard, 'kind' | 'id' | 'extra'> {
  const [kind, idField]: Target = isKeyOf(targets, payload.type) ? targets[payload.type] : ['app']
  const id = clipText(idField && payload[idField], limits.id)
  if (kind !== 'app' && (id || !kindsOfApp.includes(kind))) return { kind, id }
  const extra = { ...openingsExtra(payload), ...positionExtra(payload.fen) }
  return { kind: 'app', id: '', ...(Object.keys(extra).length > 0 && { extra }) }
}
