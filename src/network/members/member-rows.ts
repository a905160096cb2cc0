import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { Member, MemberCard } from '@/core/protocol/members'
import { featureFlags } from '@/utils/feature-flags'
import { profileAvatar } from '@/utils/pictures/avatar'
import { resolveMediaUrl } from '@/utils/pictures/media-url'
import { vipShortName } from '@/utils/product'

const qvxVipTagEnabled: boolean = featureFlags.practice && vipShortName.length > 0

export function readQvxVipFlag(value: unknown): boolean {
  return qvxVipTagEnabled && (value === 1 || value === true || value === '1')
}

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
  }
}

export type UserRow = ReturnType<typeof normalizeUserRow>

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

/** The line under a user's name: what he is doing, else how he plays. */
export function describePresence(row: FieldsOf<Member>): string {
  const [role, players] = [numberOf(row.role), numberOf(row.roomPlayersLength)]
  const seated = role === 1 || role === 2
  if (numberOf(row.isLogin) !== 0 && role === 0) return '闲逛中...'
  if (row.roomType === 'qlcp' && seated) return '棋力测评中...'
  if (row.roomType === 'AI' && seated) return 'AI博弈中...'
  if (role === 3) return '旁观中...'
  if (row.roomType === 'hydz' && players === 1) return '好友房等待加入...'
  if (row.roomType === 'hydz' && players === 2 && seated) return '好友对弈中...'
  if (row.roomType === 'QS' && players === 1) return '棋社私人房等待加入...'
  if (row.roomType === 'QS' && players === 2 && seated) return '棋社私人房对弈中...'
  return describeStrength(row)
}

export function describeStrength({ strength, totalnum, winrate }: FieldsOf<Member>): string {
  return `等级分${textOf(strength ?? '-')}｜对局${textOf(totalnum ?? '-')}｜胜率${Math.round(numberOf(winrate) * 100)}%`
}

type Home = FieldsOf<Pick<Member, 'nationality' | 'resideprovince' | 'residecity'>>

/** Where somebody lives, the smallest first, "" for what isn't known; a city that is its own province is named once. */
export function placeNames(row: Home): string[] {
  const [city, province, country] = [row.residecity, row.resideprovince, row.nationality].map((name) => textOf(name).trim())
  return [city === province ? '' : (city ?? ''), province ?? '', country === 'CN' ? '中国' : (country ?? '')]
}

/** The same as a line, the largest first. */
export function regionText(row: Home, separator = '/'): string {
  return placeNames(row).filter(Boolean).reverse().join(separator)
}
