import { isPlainObject, numberOf, parseJsonText, textOf } from '@/core/json'
import { currentUid, stored } from '@/utils/stored'

const mostPositions = 300

interface PlayPosition {
  /** Whole seconds. */
  t: number
  /** When it was saved. */
  at: number
  /** Whose it is: "" for whoever signs in next. */
  uid: string
  /** The service has it, too: what it says later counts. */
  sent?: true
}

const positions = stored<Record<string, PlayPosition>>('lesson:playpos', { read: toPositions, write: JSON.stringify })

function toPositions(value: unknown): Record<string, PlayPosition> {
  const found = parseJsonText(value)
  if (!isPlainObject(found)) return {}
  return Object.fromEntries(Object.entries(found).flatMap(([key, entry]) => {
    if (!isPlainObject(entry)) return []
    const { t, at, uid, sent } = entry
    return [[key, { t: Math.trunc(numberOf(t)), at: numberOf(at), uid: textOf(uid), ...(sent === true && { sent }) }]]
  }))
}

/** Where a section of a lesson was left. */
export function savePlayPosition(lessonid: string, sectionid: string, seconds: number, at = Date.now()): void {
  const t = Math.trunc(seconds)
  if (!(t > 0) || !lessonid || !sectionid) return
  const all = positions.read()
  all[keyOf(lessonid, sectionid)] = { t, at, uid: currentUid() }
  const newest = Object.entries<PlayPosition>(all).sort(([, a], [, b]) => b.at - a.at).slice(0, mostPositions)
  positions.write(Object.fromEntries(newest))
}

/** Where this user left a section without the service knowing it, or at all; 0 when there is no such place. */
export function readPlayPosition(lessonid: string, sectionid: string, { alsoSent = false } = {}): number {
  const entry = positions.read()[keyOf(lessonid, sectionid)]
  const isOwn = entry?.uid === '' || entry?.uid === currentUid()
  return entry && isOwn && (alsoSent || !entry.sent) ? Math.max(0, entry.t) : 0
}

/** The service has taken this position. */
export function markPositionSent(lessonid: string, sectionid: string, seconds: number): void {
  const all = positions.read()
  const entry = all[keyOf(lessonid, sectionid)]
  if (entry?.t === Math.trunc(seconds)) positions.write({ ...all, [keyOf(lessonid, sectionid)]: { ...entry, uid: currentUid(), sent: true } })
}

function keyOf(lessonid: string, sectionid: string): string {
  return `${lessonid}_${sectionid}`
}
