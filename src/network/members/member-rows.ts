/*
 * Normalizes the rows that describe users and words what the interface says about them. Rows are
 * spread first and then overwritten field by field, so fields not named here survive as the server
 * sent them. For the presence line, describePresence checks the simple roles, then asks playOf
 * about the room, and falls back to describeStrength. Place names are built once in placeNames and
 * joined by regionText.
 */
import { memberOf, numberOf, textOf, type FieldsOf } from '@/core/json'
import { placeOfRoom, type Member, type MemberCard, type PlaceType } from '@/core/protocol/members'
import { featureFlags } from '@/utils/feature-flags'
import { profileAvatar } from '@/utils/pictures/avatar'
import { resolveMediaUrl } from '@/utils/pictures/media-url'
import { vipShortName } from '@/utils/product'

/**
 * Worked out once when the module loads; while it is false, readQvxVipFlag answers false for every
 * value.
 */
const qvxVipTagEnabled: boolean = featureFlags.practice && vipShortName.length > 0

export function readQvxVipFlag(value: unknown): boolean {
  // Strict comparisons: only 1, true and "1" count, so other truthy values such as "0" or 2 don't.
  return qvxVipTagEnabled && (value === 1 || value === true || value === '1')
}

/**
 * The spread must stay first, or the raw values would overwrite the converted ones.
 */
export function normalizeUserRow(row: FieldsOf<Member>) {
  return {
    ...row,
    uid: textOf(row.uid),
    status: numberOf(row.status),
    nickname: textOf(row.nickname),
    avatar: resolveMediaUrl(row.avatar),
    strength: numberOf(row.strength),
    totalnum: numberOf(row.totalnum),
    winrate: numberOf(row.winrate),
    strengthname: textOf(row.strengthname),
    isLogin: numberOf(row.isLogin),
    isBlack: numberOf(row.isBlack),
  }
}

export type UserRow = ReturnType<typeof normalizeUserRow>

/**
 * Unlike normalizeUserRow it completes the avatar with profileAvatar, and it leaves fields such as
 * strength or winrate as they came.
 */
export function normalizeProfile(row: FieldsOf<MemberCard>) {
  return {
    ...row,
    uid: textOf(row.uid),
    nickname: textOf(row.nickname),
    avatar: profileAvatar(row.avatar),
    isFollow: numberOf(row.isFollow),
    isBlack: numberOf(row.isBlack),
    fans: numberOf(row.fans),
    follows: numberOf(row.follows),
  }
}

/** Nobody waits in a room without a text for it. */
const playTexts: Readonly<Record<PlaceType, { playing: string; waiting?: string }>> = {
  qlcp: { playing: '棋力测评中...' },
  AI: { playing: 'AI博弈中...' },
  hydz: { playing: '好友对弈中...', waiting: '好友房等待加入...' },
  QS: { playing: '棋社私人房对弈中...', waiting: '棋社私人房等待加入...' },
}

interface Play {
  type: PlaceType
  isWaiting: boolean
  text: string
}

/** What somebody does in his room, unless he only watches. */
export function playOf({ role, roomType, roomPlayersLength }: FieldsOf<Member>): Play | null {
  // The type is matched against the known room types; any other roomType ends in null below.
  const [place, players, type] = [numberOf(role), numberOf(roomPlayersLength), memberOf(Object.values(placeOfRoom), roomType)]
  if (!type) return null
  const { playing, waiting } = playTexts[type]
  // Only hydz and QS have a waiting text. With exactly one player they count as waiting, and role
  // isn't looked at.
  if (waiting && players === 1) return { type, isWaiting: true, text: waiting }
  const isSeated = place === 1 || place === 2
  // Roles 1 and 2 are the seats. A type without a waiting text needs just a seat, whatever the
  // number of players; hydz and QS need exactly two as well.
  return isSeated && (!waiting || players === 2) ? { type, isWaiting: false, text: playing } : null
}

/** The line under a user's name: what he is doing, else how he plays. */
export function describePresence(row: FieldsOf<Member>): string {
  const role = numberOf(row.role)
  // Must come before the others: somebody online with role 0 is idle even if his row still names a
  // room. Somebody with role 0 who isn't logged in goes on to playOf.
  if (numberOf(row.isLogin) !== 0 && role === 0) return '闲逛中...'
  if (role === 3) return '旁观中...'
  return playOf(row)?.text ?? describeStrength(row)
}

export function describeStrength({ strength, totalnum, winrate }: FieldsOf<Member>): string {
  // winrate is a fraction: 0.537 becomes 53.7 and is shown as 54%. A dash stands only for null or
  // undefined, so a strength of 0 is shown as 0.
  return `等级分${textOf(strength ?? '-')}｜对局${textOf(totalnum ?? '-')}｜胜率${Math.round(numberOf(winrate) * 100)}%`
}

type Home = FieldsOf<Pick<Member, 'nationality' | 'resideprovince' | 'residecity'>>

/** Where somebody lives, the smallest first, "" for what isn't known; a city that is its own province is named once. */
export function placeNames(row: Home): string[] {
  const [city, province, country] = [row.residecity, row.resideprovince, row.nationality].map((name) => textOf(name).trim())
  // City and province both "北京" with CN give ["", "北京", "中国"]. The array always has three entries,
  // so callers can rely on the positions.
  return [city === province ? '' : (city ?? ''), province ?? '', country === 'CN' ? '中国' : (country ?? '')]
}

/** The same as a line, the largest first. */
export function regionText(row: Home, separator = '/'): string {
  // Blanks are dropped before joining, so no separator is doubled: 杭州, 浙江, CN becomes "中国/浙江/杭州",
  // and without the city "中国/浙江".
  return placeNames(row).filter(Boolean).reverse().join(separator)
}
