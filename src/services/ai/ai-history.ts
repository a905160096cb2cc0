import { isPlainObject, parseJsonText, type PlainObject } from '@/core/json'
import { formatPosition, parsePosition } from '@/rules/position'
import { numberOr } from '@/rules/value'
import { currentUid, stored } from '@/utils/stored'
import type { AiGameConfig } from './ai-game'
import type { AiGameController } from './ai-game-controller'
import { normalizeAiLevels } from './ai-levels'
import { readRefereedGame, type RefereedGame } from './referee/server-referee-session'

/** An unfinished game, to be taken up again. */
interface AiHistory extends Partial<RefereedGame> {
  v: 1
  /** When it was saved, in milliseconds. */
  ts: number
  config: AiGameConfig
  levelId: number
  moves: string[]
  /** The user has turned the board. */
  flip?: true
  /** Whose game it is; missing in those of older versions. */
  uid?: string
}

const form = { read: toHistory, write: toText }
/** Older versions kept one game for all users of the device. */
const shared = stored('__velk_aiHistory__', form)

function historyOf(uid: string) {
  return stored(`__velk_aiHistory__:${uid}`, form)
}

/** The user's own; the games of others stay stored for them. */
export function readAiHistory(): AiHistory | null {
  const uid = currentUid()
  for (const place of [historyOf(uid), shared]) {
    const history = place.read()
    if (!history) place.remove()
    else if (isOwn(history, uid)) return history
  }
  return null
}

interface SavedBeside {
  levelId: number
  flip: boolean
  /** Who began the game: his login may have ended since. */
  uid: string
}

/** A game without moves isn't worth keeping. */
export function writeAiHistory(game: AiGameController, { levelId, flip, uid }: SavedBeside): void {
  const { moves } = game.getState()
  const gid = game.getRefereeGid()
  const rules = game.getRefereeRules()
  if (moves.length === 0) return clearAiHistory(uid)
  historyOf(uid).write({
    v: 1,
    ts: Date.now(),
    config: game.getConfig(),
    levelId,
    moves,
    ...(flip && { flip }),
    ...(gid && rules && { gid, rules }),
    uid,
  })
}

export function clearAiHistory(owner: string): void {
  historyOf(owner).remove()
  const older = shared.read()
  if (!older || isOwn(older, owner)) shared.remove()
}

function isOwn({ uid }: AiHistory, owner: string): boolean {
  return uid === undefined || uid === owner
}

function toHistory(value: unknown): AiHistory | null {
  const record = parseJsonText(value)
  if (!isPlainObject(record) || record.v !== 1) return null
  const config = isPlainObject(record.config) ? toConfig(record.config) : null
  const moves = Array.isArray(record.moves) ? record.moves.map((move) => String(move).toLowerCase()) : []
  if (!config || moves.length === 0 || !moves.every((move) => /^[a-i]\d[a-i]\d$/.test(move))) return null
  return {
    v: 1,
    ts: numberOr(record.ts, 0),
    config,
    levelId: numberOr(record.levelId, 0),
    moves,
    ...(record.flip === true && { flip: true }),
    ...readRefereedGame(record),
    ...(record.uid !== undefined && { uid: String(record.uid) }),
  }
}

function toConfig({ userSide, initialFen, levelRow }: PlainObject): AiGameConfig | null {
  if (userSide !== 'red' && userSide !== 'black') return null
  const [row] = normalizeAiLevels([levelRow])
  return {
    levelRow: row && isPlainObject(levelRow) ? { ...row, index: numberOr(levelRow.index, 0) } : null,
    userSide,
    ...(typeof initialFen === 'string' && initialFen !== '' && { start: parsePosition(initialFen) }),
  }
}

function toText({ config: { start, ...config }, ...history }: AiHistory): string {
  return JSON.stringify({ ...history, config: { ...config, ...(start && { initialFen: formatPosition(start) }) } })
}
