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

/** "初级业一 → 中级业二（一升二）", "" for a first grade. */
export function upgradeStep({ fromName, strengthName }: Pick<RankUpgrade, 'fromName' | 'strengthName'>): string {
  if (!fromName) return ''
  const [from, to] = [shortGrade(fromName), shortGrade(strengthName)]
  return `${fromName} → ${strengthName}${from && to && from !== to ? `（${from}升${to}）` : ''}`
}

export function upgradePlaces({ exceed, strength, city, province, country }: RankUpgrade): string[] {
  return [
    exceed && `${exceed.message}${exceed.num}棋友`,
    strength && `${strength.message}${strength.num}`,
    ...[city, province, country].map((place) => place && `${place.message}第${place.num}名`),
  ].filter((line) => line !== null)
}

function shortGrade(name: string): string {
  return name.trim().replace(/^[初中高]级/, '').replace(/^业(?=[一二三四五])/, '')
}
