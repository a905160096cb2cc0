import { isPlainObject, record, textOf } from '@/core/json'
import type { GameEndPush } from '@/core/protocol/room'
import type { Side } from '@/rules/board'

/** A place as the server words it: a text and a number. */
interface MessageNum {
  message: string
  num: string
}

/** The new grade that a game has earned, and where the user stands with it. */
export interface RankUpgrade {
  strengthName: string
  /** "" when the user had none. */
  fromName: string
  /** The share of other players that are behind. */
  exceed: MessageNum | null
  strength: MessageNum | null
  city: MessageNum | null
  province: MessageNum | null
  country: MessageNum | null
}

type Upgrades = GameEndPush['plenk_game_end_data']['upgrade']

/** Null unless the side has reached a new grade. */
export function parseRankUpgrade(upgrades: Upgrades, side: Side, fromRankText: string): RankUpgrade | null {
  const upgrade = record<NonNullable<Upgrades>[Side]>(upgrades?.[side])
  if (upgrade.isupgrade !== 1) return null
  const strengthName = textOf(upgrade.strengthname)
  const from = fromRankText.trim()
  return {
    strengthName,
    fromName: from === '暂无级别' || from === strengthName ? '' : from,
    strength: parseMessageNum(upgrade.strength),
    exceed: parseMessageNum(upgrade.exceed),
    city: parseMessageNumStrict(upgrade.city),
    province: parseMessageNumStrict(upgrade.province),
    country: parseMessageNumStrict(upgrade.country),
  }
}

/** A text without a number is fine. */
export function parseMessageNum(value: unknown): MessageNum | null {
  const pair = isPlainObject(value) ? { message: textOf(value.message), num: textOf(value.num) } : { message: textOf(value), num: '' }
  return pair.message || pair.num ? pair : null
}

/** A place is a number. */
export function parseMessageNumStrict(value: unknown): MessageNum | null {
  const pair = parseMessageNum(value)
  return pair?.num.trim() && Number.isFinite(Number(pair.num)) ? pair : null
}

/** "初级业一 → 中级业二（一升二）", "" for a first grade. */
export function upgradeStep({ fromName, strengthName }: Pick<RankUpgrade, 'fromName' | 'strengthName'>): string {
  if (!fromName) return ''
  const [from, to] = [shortGrade(fromName), shortGrade(strengthName)]
  const isShorter = from !== fromName || to !== strengthName
  return `${fromName} → ${strengthName}${isShorter && from && to && from !== to ? `（${from}升${to}）` : ''}`
}

/** Some cities are a province of their own. */
export function upgradePlaces({ exceed, strength, city, province, country }: RankUpgrade): string[] {
  const lines = [
    exceed && `${exceed.message}${exceed.num}棋友`,
    strength && `${strength.message}${strength.num}`,
    ...[city, province, country].map((place) => place && `${place.message}第${place.num}名`),
  ].filter((line) => line !== null)
  return [...new Set(lines)]
}

function shortGrade(name: string): string {
  return name.trim().replace(/^[初中高]级/, '').replace(/^业(?=[一二三四五])/, '')
}
