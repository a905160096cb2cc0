/*
 * Turns raw server rows into objects whose fields have fixed types, for chats, notices, users,
 * events and reports, and words the presence line and report reasons. A reader first makes a
 * record of its input, then passes the fields through the two small converters at the end, so a
 * missing text becomes "" and a missing number 0. Some readers spread the raw row first and keep
 * fields they don't know; the others return only what they list.
 */
import { record } from '@/core/json'
import { sanitizeAvatarUrl } from './avatar'
import { featureFlags } from './feature-flags'
import { resolveMediaUrl, upgradeToHttps } from './media-url'
import { safeDecodeURIComponent } from './page-param'
import { vipShortName } from './product'
import { shareCardPreviewText } from './share-card'

// The server sends these rows loosely typed. No reader ever fails: a missing row counts as an empty one.

export const qvxVipTagEnabled: boolean = featureFlags.practice && vipShortName.length > 0

export function readQvxVipFlag(value: unknown): boolean {
  // The flag comes as number, boolean or text; anything else, even the text "true", counts as no.
  // With the tag switched off the answer is false whatever the row says.
  return qvxVipTagEnabled && (value === 1 || value === true || value === '1')
}

export type ChatMessageType = 1 | 2 | 10

/** 2 a picture, 10 a share card, everything else text. */
export function chatMessageType(value: unknown): ChatMessageType {
  const type = Number(value)
  // "10" becomes 10 and "2" becomes 2, while a missing type gives NaN and ends as 1.
  return type === 2 || type === 10 ? type : 1
}

export interface ChatMessage {
  messageid: string
  /** The sender. */
  uid: string
  nickname: string
  avatar: string
  content: string
  type: ChatMessageType
  /** Unix seconds. */
  addtime: number
}

/**
 * Private rows get an empty nickname and avatar here. The sender is taken from uid1 before uid,
 * and the content stays undecoded, so a typed "%20" survives.
 */
export function normalizeChatMessage(value: unknown): ChatMessage {
  const row = record(value)
  return {
    messageid: text(row.messageid ?? row.id),
    uid: text(row.uid1 ?? row.uid),
    nickname: '',
    avatar: '',
    content: text(row.content),
    type: chatMessageType(row.type),
    addtime: number(row.addtime ?? row.time),
  }
}

/** Group texts come percent-encoded, and with their senders. */
export function normalizeGroupChatMessage(value: unknown): ChatMessage & { isQvxVip: boolean } {
  const row = record(value)
  const type = chatMessageType(row.type)
  // Kept raw until the type is known: only text is decoded, because decoding a card's JSON could
  // change percent signs inside its links.
  const content = text(row.content)
  return {
    messageid: text(row.messageid ?? row.id),
    uid: text(row.uid),
    nickname: text(row.nickname ?? row.username),
    avatar: text(row.avatar ?? row.headimg),
    content: type === 1 ? safeDecodeURIComponent(content) : content,
    type,
    addtime: number(row.addtime ?? row.time),
    isQvxVip: readQvxVipFlag(row.isQvxVip),
  }
}

export function normalizeChatSession(value: unknown) {
  const row = record(value)
  // A share card in the last message is shown as its short preview instead of JSON; a session
  // without a type counts as one with a user.
  return {
    friendid: text(row.friendid),
    noread: number(row.noread),
    nickname: text(row.nickname),
    avatar: resolveMediaUrl(row.avatar),
    type: text(row.type ?? 'user'),
    content: shareCardPreviewText(text(row.content)),
    addtime: number(row.addtime),
    isLogin: number(row.isLogin),
  }
}

export function normalizeNoticeTab(value: unknown) {
  const row = record(value)
  return { name: text(row.name), num: number(row.num), type: text(row.type) }
}

export function normalizeSystemNotice(value: unknown) {
  const row = record(value)
  // A notice with a title but no content shows the title as its content, so the body is not left
  // blank.
  const [title, content] = [text(row.title), text(row.content)]
  return {
    id: text(row.id),
    ...(content ? { title, content } : { title: '', content: title }),
    status: number(row.status),
    addtime: number(row.addtime),
    link: row.link ?? null,
  }
}

export function normalizeUserRow(value: unknown) {
  const row = record(value)
  // The raw row goes first so that the converted fields replace their loose originals; spread
  // last, it would bring the untyped values back.
  return {
    ...row,
    uid: text(row.uid),
    status: number(row.status),
    nickname: text(row.nickname),
    avatar: resolveMediaUrl(row.avatar),
    strength: number(row.strength),
    totalnum: number(row.totalnum),
    winrate: number(row.winrate),
    strengthname: text(row.strengthname),
    isLogin: number(row.isLogin),
  }
}

export function normalizeProfile(value: unknown) {
  const row = record(value)
  return {
    ...row,
    uid: text(row.uid),
    nickname: text(row.nickname),
    avatar: profileAvatar(row.avatar),
    isFollow: number(row.isFollow),
    isBlack: number(row.isBlack),
    fans: number(row.fans),
    follows: number(row.follows),
  }
}

/** "" for an avatar that is none. */
export function profileAvatar(value: unknown): string {
  // The first pass must come before the address is completed, or "12345" would gain a host and
  // look like a picture. The second catches what completing reveals: "//images/3/2024/05/a.png"
  // passes at first, as only one slash is stripped there, but is recognised once the media
  // address, if a bare host, stands in front.
  return sanitizeAvatarUrl(upgradeToHttps(resolveMediaUrl(sanitizeAvatarUrl(value))))
}

/** A like, comment or collect that somebody gave the signed-in user. */
export function normalizeInteractionRow(value: unknown) {
  const row = record(value)
  return {
    ...row,
    uid: text(row.uid),
    avatar: resolveMediaUrl(row.avatar),
    nickname: text(row.nickname),
    addtime: number(row.addtime),
    content: text(row.content),
    /** 1 a lesson, else a game record. */
    type: number(row.type ?? 1),
    title: text(row.title),
    id: text(row.id),
    commentid: text(row.commentid),
    comment_type: text(row.comment_type),
    images: text(row.images),
    p_content: text(row.p_content),
  }
}

export function normalizeRankRow(value: unknown) {
  const row = record(value)
  // The user fields are converted first and keep the row's unknown fields; the ranking's own
  // numbers then replace their raw values.
  return {
    ...normalizeUserRow(row),
    isQvxVip: readQvxVipFlag(row.isQvxVip),
    times: number(row.times),
    num: number(row.num),
    winscore: number(row.winscore),
  }
}

export function normalizeEventRow(value: unknown) {
  const row = record(value)
  // Only a missing or null name becomes "未知"; an empty one stays empty.
  return { id: text(row.id), name: text(row.name ?? '未知'), year: number(row.year) }
}

/** A node in the tree of an event: its groups, rounds and games are counted. */
export function normalizeEventNode(value: unknown) {
  const row = record(value)
  // The game count may come as nums or num; nums wins unless it is missing or null, so a 0 there
  // is kept.
  return {
    id: text(row.id),
    name: text(row.name ?? '未知'),
    haschild: number(row.haschild),
    group: number(row.group),
    round: number(row.round),
    chesssum: number(row.chesssum),
    nums: number(row.nums ?? row.num),
  }
}

export function normalizeEventGame(value: unknown) {
  const row = record(value)
  return {
    id: text(row.id),
    eventName: text(row.eventName),
    redname: text(row.redname),
    blackname: text(row.blackname),
    result: number(row.result),
    movesLength: number(row.movesLength),
    addtime: number(row.addtime),
  }
}

export function normalizeEventPlayer(value: unknown) {
  const row = record(value)
  return {
    id: text(row.id),
    playername: text(row.playername),
    photo: text(row.photo),
    engine: number(row.engine),
    chesssum: number(row.chesssum),
  }
}

export function normalizeScoreRecord(value: unknown) {
  const row = record(value)
  // The time stays text here, unlike in the chat rows, where it becomes a number.
  return { reason: text(row.reason).trim(), addtime: text(row.addtime).trim(), num: number(row.num) }
}

export function normalizeCollectRow(value: unknown) {
  const row = record(value)
  // The id may come as chessid instead. raw holds the value exactly as it was passed in, even when
  // that was null.
  return { id: text(row.id ?? row.chessid), raw: value }
}

export function normalizeFeedbackRow(value: unknown) {
  const row = record(value)
  return { content: text(row.content).trim(), addtime: text(row.addtime).trim(), reply: text(row.reply) }
}

export function normalizeReportRecord(value: unknown) {
  const row = record(value)
  // For texts where blanks around the value carry nothing; the id is converted without trimming.
  const trimmed = (field: string) => text(row[field]).trim()
  return {
    id: text(row.id),
    nickname: trimmed('nickname'),
    addtime: trimmed('addtime'),
    status: number(row.status),
    category: trimmed('category'),
    content: trimmed('content'),
    remark: trimmed('remark'),
    managetime: trimmed('managetime'),
    raw: value,
  }
}

const reportReasons: Record<string, string> = {
  cheat: '软件作弊',
  curse: '粗言秽语',
  duan: '恶意断线',
  sex: '色情|广告|政治敏感',
  nickname: '昵称违规',
  avatar: '头像违规',
}

export function reportReasonText(category: string): string {
  // The own-key test keeps a category such as "constructor" from returning an inherited function;
  // unknown categories read "其他".
  return (Object.hasOwn(reportReasons, category) && reportReasons[category]) || '其他'
}

/** The line under a user's name: what he is doing, else how he plays. */
export function describePresence(value: unknown): string {
  // The first match wins, so the order of the tests matters. A signed-in user with role 0 is idle
  // whatever room type the row still names, and a missing role counts as 0.
  const row = record(value)
  const [role, players] = [number(row.role), number(row.roomPlayersLength)]
  const seated = role === 1 || role === 2
  if (number(row.isLogin) !== 0 && role === 0) return '闲逛中...'
  if (row.roomType === 'qlcp' && seated) return '棋力测评中...'
  if (row.roomType === 'AI' && seated) return 'AI博弈中...'
  // Stands before the tests for a waiting room, which look only at the number of players and would
  // otherwise claim a spectator too.
  if (role === 3) return '旁观中...'
  if (row.roomType === 'hydz' && players === 1) return '好友房等待加入...'
  if (row.roomType === 'hydz' && players === 2 && seated) return '好友对弈中...'
  if (row.roomType === 'QS' && players === 1) return '棋社私人房等待加入...'
  if (row.roomType === 'QS' && players === 2 && seated) return '棋社私人房对弈中...'
  // Strength and game count are read from the row itself, so that a missing one shows "-" and a
  // real 0 stays 0. The win rate is a fraction: 0.537 gives 54%, and a missing one gives 0%.
  return `等级分${text(row.strength ?? '-')}｜对局${text(row.totalnum ?? '-')}｜胜率${Math.round(number(row.winrate) * 100)}%`
}

function text(value: unknown): string {
  return String(value ?? '')
}

function number(value: unknown): number {
  // NaN becomes 0, so "abc", undefined and a real 0 can't be told apart afterwards; a caller to
  // whom that matters must look at the raw field.
  return Number(value) || 0
}
