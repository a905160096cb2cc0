import { parseJsonText, record } from '@/core/json'
import { getPages, type Query } from '@/kit/pages'
import { getTopPage } from '@/utils/navigation'
import { safeDecodeParam } from '@/utils/page-param'
import { stored } from '@/utils/stored'
import { trackEvent } from '@/utils/usage/track'
import { usageEventVipGateShow } from '@/utils/usage/usage-events'

// Where a user was when he met something that costs money: the purchase page hears of it.

export const gateAiRoomAnalyse = 'ai_room_analyse'
export const gateAiRoomTips = 'ai_room_tips'
export const gateAiRoomRegret = 'ai_room_regret'
export const gateRoomChartAnalyse = 'room_chart_analyse'
export const gateAiSetupLevel = 'ai_setup_level'
export const gateAiSetupExpired = 'ai_setup_expired'
export const gateManualPlayers = 'manual_players'
export const gateGuideStage = 'guide_stage'
export const gatePracticeTab = 'practice_tab'
export const gateOpeningTree = 'opening_tree'
export const gateAnalyseEngine = 'analyse_engine'
export const gateAnalyseLib = 'analyse_lib'
export const gateAnalyseLevel = 'analyse_level'
export const gateCollectLimit = 'collect_limit'
export const gateRecordExport = 'record_export'
export const gateRecordExportBatch = 'record_export_batch'
export const gateMineCard = 'mine_card'
export const gateSeriesBundle = 'series_bundle'
export const gateExpiryRemind = 'expiry_remind'
export const gateLessonDetail = 'lesson_detail'
export const gateSearchShortcut = 'search_shortcut'
export const gateSigninReward = 'signin_reward'

const rememberedMs = 7 * 86_400_000

const lastGate = stored('purchase:lastGate', {
  read(value) {
    const { gate, ts } = record(parseJsonText(value))
    return { gate: sanitizeGateTag(gate), ts: Number(ts) || 0 }
  },
  write: JSON.stringify,
})

export function sanitizeGateTag(tag: unknown): string {
  return String(tag ?? '').replace(/[^\w:./-]/g, '').slice(0, 64)
}

export function withFromParam(url: string, gate: unknown): string {
  const from = sanitizeGateTag(gate)
  if (!from || /[?&]from=/.test(url)) return url
  return `${url}${url.includes('?') ? '&' : '?'}from=${encodeURIComponent(from)}`
}

/** The page that opened the one on top, "" for the first. */
export function previousPageRoute(): string {
  return getPages().at(-2)?.route ?? ''
}

/** What a purchase page tells of its user's way: the gate, else the page that he came from. */
export function resolvePurchaseSource({ from }: Query, route = previousPageRoute()): string {
  return sanitizeGateTag(safeDecodeParam(from)) || pageGateTag(route) || 'direct'
}

/** How the user came to each lesson that he has seen in this run. */
const lessonSources = new Map<string, string>()

/** A lesson's page remembers it: what is ordered from there later still tells of it. */
export function rememberLessonSource(lessonId: string, query: Query): void {
  if (lessonId.trim()) lessonSources.set(lessonId.trim(), resolvePurchaseSource(query))
}

export function resolveLessonPurchaseSource(query: Query, lessonId: string, route = previousPageRoute()): string {
  return sanitizeGateTag(safeDecodeParam(query.from)) || lessonSources.get(lessonId.trim()) || resolvePurchaseSource({}, route)
}

function pageGateTag(route: string): string {
  const path = route.trim().replace(/^\/+/, '').replace(/^pages\//, '')
  return path && sanitizeGateTag(`p:${path}`)
}

/** The gate of the last paywall, for a week. */
export function readLastGate(now = Date.now()): string {
  const { gate, ts } = lastGate.read()
  return now - ts <= rememberedMs ? gate : ''
}

export function recordPurchaseGate(tag: string, product: string): void {
  const gate = sanitizeGateTag(tag)
  if (!gate) return
  lastGate.write({ gate, ts: Date.now() })
  trackEvent(usageEventVipGateShow, { gate, product, route: getTopPage()?.route ?? '' })
}
