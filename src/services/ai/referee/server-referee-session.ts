import type { Clock } from '@/core/clock'
import { isPlainObject, record, textOf } from '@/core/json'
import { withLimit } from '@/core/late'
import type { RefereeAction, RefereeEnd, RefereeEnded, RefereeGame, RefereeStart } from '@/core/protocol/engine'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { getRuntimeConfig } from '@/network/connection/runtime-config'
import { toStep4List } from '@/rules/game-line'
import { parseRefereeVerdict, type RefereeVerdict } from '@/rules/referee-verdict'
import { numberOr } from '@/rules/value'
import { readServerMoves } from './referee-ack'

export type RefereeRules = RefereeGame['rules']

/** The game as the service knows it; it is saved with an unfinished game. */
export interface RefereedGame {
  gid: string
  rules: RefereeRules
}

export interface ServerRefereeOptions {
  clock: Clock
  /** Whether new games are refereed. */
  enabled(): boolean
  /** The unfinished game that is being resumed. */
  saved(): Partial<RefereedGame> | null
  mmStart(body: RefereeStart): Promise<ResultRecord>
  mmEnd(body: RefereeEnd): Promise<ResultRecord>
}

/** The service's answer to a draw offer, a resignation or a leave. */
interface RefereeAnswer {
  accepted: boolean
  message: string
  over: RefereeVerdict | null
  /** The service has other moves: the game goes on from these. */
  resync: string[] | null
}

const readyLimitMs = 3000
const endLimitMs = 3000
const defaultRules: RefereeRules = { draw_step: 1, draw_min_plies: 60, draw_ai_score: -50, natural_limit_plies: 120 }

function defaultRefereeMeta(): Pick<RefereeStart, 'uniacid' | 'cver' | 'platform'> {
  const { uniacid, appVersion, platform } = getRuntimeConfig()
  return { uniacid, cver: appVersion, platform }
}

/** The registration of one game with the service's referee; without one the app alone judges the game. */
export class ServerRefereeSession {
  private readonly options: ServerRefereeOptions
  private game: RefereedGame | null = null
  /** The registration under way; an answer that comes when it is no longer this one is dropped. */
  private registration: Promise<void> | null = null
  private readonly seenIdx = new Set<number>()

  constructor(options: ServerRefereeOptions) {
    this.options = options
  }

  isServer(): boolean {
    return this.game !== null
  }

  getGid(): string {
    return this.game?.gid ?? ''
  }

  getRules(): RefereeRules | null {
    return this.game?.rules ?? null
  }

  /** The rest of the game is the app's own. */
  off(): void {
    this.game = null
    this.registration = null
  }

  reset(): void {
    this.off()
    this.seenIdx.clear()
  }

  begin(game: Pick<RefereeStart, 'level' | 'computer' | 'fen'>): void {
    this.reset()
    if (!this.isEnabled()) return
    const registration = this.register(game).then((registered) => {
      if (this.registration !== registration) return
      this.game = registered
      this.registration = null
    })
    this.registration = registration
  }

  private async register(game: Pick<RefereeStart, 'level' | 'computer' | 'fen'>): Promise<RefereedGame | null> {
    try {
      const reply = await this.options.mmStart({ ...game, client: 'velk', ...defaultRefereeMeta() })
      const isEnforced = succeeded(reply) && isPlainObject(reply.data) && reply.data.enforce === true
      return isEnforced ? readRefereedGame(reply.data) : null
    } catch {
      // Unreachable or refused: the app judges the game.
      return null
    }
  }

  /** A resumed game keeps its registration. */
  adoptSaved(): void {
    this.reset()
    if (this.isEnabled()) this.game = readRefereedGame(this.options.saved())
  }

  private isEnabled(): boolean {
    try {
      return this.options.enabled() === true
    } catch {
      return false
    }
  }

  /** The first engine request waits for this. A service that takes longer doesn't referee the game. */
  async ready(): Promise<void> {
    const { registration } = this
    if (!registration) return
    await withLimit(registration, readyLimitMs, this.options.clock, () => new Error('registration takes too long')).catch(() => {
      if (this.registration === registration) this.off()
    })
  }

  /** What an engine request carries for the referee. */
  bestMoveExtras(moves: readonly string[]): { referee: 1; gid: string; mmMoves: string[] } | object {
    return this.game ? { referee: 1, gid: this.game.gid, mmMoves: toStep4List(moves) } : {}
  }

  /** False for a ply whose block was here before. */
  acceptIdx(idx: number | null): boolean {
    if (idx === null) return true
    if (this.seenIdx.has(idx)) return false
    this.seenIdx.add(idx)
    return true
  }

  /** The plies from this one on were taken back. */
  forgetFrom(ply: number): void {
    for (const idx of this.seenIdx) if (idx >= ply) this.seenIdx.delete(idx)
  }

  /** Null when the service can't be asked. */
  async end(action: RefereeAction, moves: readonly string[]): Promise<RefereeAnswer | null> {
    if (!this.game) return null
    try {
      const asked = this.options.mmEnd({ gid: this.game.gid, action, mmMoves: toStep4List(moves) })
      // Only a draw needs the service's consent.
      const reply = await (action === 'draw' ? asked : withLimit(asked, endLimitMs, this.options.clock, () => new Error('no answer')))
      return succeeded(reply) ? readAnswer(reply.data) : null
    } catch {
      return null
    }
  }
}

/** Null unless the service's id has its form. */
export function readRefereedGame(value: unknown): RefereedGame | null {
  const { gid, rules } = record<RefereeGame>(value)
  if (typeof gid !== 'string' || !/^[0-9a-z-]{1,64}$/.test(gid)) return null
  const given = record<RefereeRules>(rules)
  const rule = (name: keyof RefereeRules) => numberOr(given[name], defaultRules[name])
  return {
    gid,
    rules: {
      draw_step: rule('draw_step'),
      draw_min_plies: rule('draw_min_plies'),
      draw_ai_score: rule('draw_ai_score'),
      natural_limit_plies: rule('natural_limit_plies'),
    },
  }
}

function readAnswer(data: unknown): RefereeAnswer | null {
  if (!isPlainObject(data)) return null
  const { accepted, message, over, why, mmMoves } = record<RefereeEnded>(data)
  return {
    accepted: accepted === true,
    message: textOf(message),
    over: parseRefereeVerdict(over),
    resync: why === 'resync' ? readServerMoves(mmMoves) : null,
  }
}
