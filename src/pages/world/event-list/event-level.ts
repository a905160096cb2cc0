import { numberOf } from '@/core/json'
import type { Query } from '@/kit/pages'
import type { normalizeEventNode } from '@/network/library/event-rank-rows'
import { safeDecodeParam } from '@/utils/page-param'

type EventNode = ReturnType<typeof normalizeEventNode>

/** Where one stands in the tree of events: among categories and events, or the groups or rounds of one. */
export interface EventLevel {
  /** Of the row that led here. */
  title: string
  op: 'getList' | 'getGroup' | 'getRound'
  /** The category or event whose children are listed; 0 at the top. */
  pid: number
  /** The group whose rounds are listed; "" without groups. */
  group: string
  round: string
  /** How many rounds the event has, for the level after its groups. */
  rounds: number
}

export function eventLevel({ title, pid, cid, g, r, gn, rn }: Query): EventLevel {
  const [group, rounds] = [safeDecodeParam(gn), numberOf(r)]
  const op = numberOf(g) > 0 ? 'getGroup' : rounds > 0 || group ? 'getRound' : 'getList'
  return { title: safeDecodeParam(title), op, pid: numberOf(cid) || numberOf(pid), group, round: safeDecodeParam(rn), rounds }
}

/** The page behind a row: the next level, or the games. */
export function eventNodeTarget({ title, op, pid, group, rounds }: EventLevel, { id, name, ...node }: EventNode): string {
  if (op === 'getRound') return eventGamesUrl(String(pid), group, name)
  if (op === 'getGroup') return levelUrl(String(pid), title, { r: rounds, gn: name })
  if (node.haschild > 0) return levelUrl(id, name)
  if (node.group > 0 || node.round > 0) return levelUrl(id, name, { g: node.group, r: node.round })
  return eventGamesUrl(id)
}

/** What a row counts; "" when it is empty. */
export function eventNodeCount({ haschild, group, round, nums, chesssum }: EventNode): string {
  const counts = [[haschild, '项'], [group, '组'], [round, '轮'], [nums, '局'], [chesssum, '局']] as const
  return counts.find(([count]) => count > 0)?.join('') ?? ''
}

/** The search for games, within what is listed. */
export function eventSearchUrl({ pid, group, round }: EventLevel): string {
  return url('/pages/manual/search', { eventid: pid, group, round })
}

function eventGamesUrl(eventid: string, group = '', round = ''): string {
  return url('/pages/manual/search', { title: '赛事棋谱', eventid, group, round })
}

function levelUrl(id: string, title: string, counts: Record<string, string | number> = {}): string {
  return url('/pages/world/event-list', { pid: id, cid: id, ...counts, mode: 'hot', title })
}

/** Fields without a value are left out. */
function url(page: string, fields: Record<string, string | number>): string {
  const parts = Object.entries(fields).flatMap(([name, value]) => (value ? [`${name}=${encodeURIComponent(value)}`] : []))
  return parts.length ? `${page}?${parts.join('&')}` : page
}
