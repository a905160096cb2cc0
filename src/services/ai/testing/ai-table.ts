/*
 * Seats a real AiGameController at a table whose clock, engine and connection are in the test's
 * hands. Requests are recorded and acknowledged with `reply`; the engine's move comes separately,
 * when `engine` pushes it through the handler that the controller registered. What the controller
 * reports is collected as short strings, so a test can compare whole sequences.
 */
import { ManualClock } from '@/core/clock'
import type { BestMovePush, BestMoveRequest } from '@/core/protocol/engine'
import type { ResultRecord } from '@/core/protocol/result'
import type { LevelRow } from '@/rules/ai-level'
import { parseMoveCoords } from '@/rules/move-text'
import type { AiGameConfig } from '../ai-game'
import { AiGameController, type AiGameControllerOptions } from '../ai-game-controller'
import type { ProbeResult } from '../ai-request-watchdog'

export const level: LevelRow = { index: 2, name: '入门', level: '3', caltime: '0', kaiju: '4|10,10|', vip: false }

export function success<T>(data: T): ResultRecord<T> {
  return { errno: 0, message: '', data }
}

type Push = ResultRecord<BestMovePush>
/** The wire knows no types: a test may answer anything. */
type Answer = Record<string, unknown>

/** A controller with a clock that stands still and an engine that answers when the test says so. */
export class AiTable {
  readonly clock = new ManualClock()
  readonly requests: BestMoveRequest[] = []
  readonly events: string[] = []
  readonly notices: string[] = []
  /** Usage events and why they were sent. */
  readonly tracked: string[] = []
  readonly controller: AiGameController
  /** The answer to the next requests; an error is a broken connection. */
  reply: ResultRecord | Promise<ResultRecord> | Error = success(null)
  /**
   * Read anew at each call, like `probe` and `hasLogin`, so a test can change it in the middle of
   * a game.
   */
  score: ResultRecord<{ score: number }> = success({ score: 0 })
  probe: ProbeResult = 'ok'
  hasLogin = true
  reconnects = 0
  resumed = () => {}
  private push: (push: Push) => void = () => {}

  /**
   * The given options are spread last and replace the defaults, `game` as a whole and not method
   * by method.
   */
  constructor(options: Partial<AiGameControllerOptions> = {}) {
    this.controller = new AiGameController({
      clock: this.clock,
      game: {
        getBestMove: async (body) => {
          // Recorded before the reply is looked at, so requests that fail are counted too.
          if (body) this.requests.push(body)
          if (this.reply instanceof Error) throw this.reply
          // With a promise as `reply`, a test can keep the acknowledgement waiting.
          return (await this.reply) as ResultRecord<null>
        },
        getScore: async () => this.score,
        onBestMoveData: (handler) => {
          this.push = handler
          return () => {}
        },
      },
      ensureConnected: async () => {},
      // A constant makes every choice that draws on it repeatable.
      random: () => 0,
      hasLogin: () => this.hasLogin,
      aiMoveMinDelayMs: 2000,
      // Empty parts are left out, so an event without details is its bare name.
      track: (event, { why, stage, fallback }) => this.tracked.push([event, why ?? stage, fallback].filter(Boolean).join(' ')),
      trace: () => {},
      subscribeResumed: (handler) => {
        this.resumed = handler
        return () => {}
      },
      probeConnection: async () => this.probe,
      forceReconnect: () => void this.reconnects++,
      ...options,
    })
    // Listeners come before `bind`, so nothing that it sets off is missed.
    this.controller.onNotice(({ message }) => this.notices.push(message))
    this.controller.onBoardReset(({ reason }) => this.events.push(reason))
    this.controller.onAiMoveApplied(({ iccs, by, captured }) => this.events.push([by, iccs, captured].filter(Boolean).join(' ')))
    this.controller.bind()
  }

  get state() {
    return this.controller.getState()
  }

  async start(config: Partial<AiGameConfig> = {}): Promise<void> {
    this.controller.start({ levelRow: level, userSide: 'red', ...config })
    // No time passes, but promises that are under way get their turn; without this, requests
    // wouldn't be there yet when a test looks.
    await this.clock.advance(0)
  }

  /**
   * False for text that is no move as well as for a move that the controller refuses.
   */
  async user(move: string): Promise<boolean> {
    const points = parseMoveCoords(move)
    const isPlayed = points !== null && this.controller.userMove(points)
    await this.clock.advance(0)
    return isPlayed
  }

  /** The engine's push for the newest request, or for another one. */
  async engine(answer: string | Answer, request = this.requests[this.requests.length - 1]): Promise<void> {
    // The request's own `movesIndex` and `params` go back with the push, so it counts as the
    // answer to that request.
    const { movesIndex, params } = request
    // A string sets just the move. An object is spread last and can replace any field, also those
    // that name the request.
    const push = { move: '', score: 0, movesIndex, params, ...(typeof answer === 'string' ? { move: answer } : answer) }
    this.push(success(push))
    await this.clock.advance(0)
  }

  /** Both sides in turn, the user first. */
  async play(...moves: string[]): Promise<void> {
    for (const move of moves) {
      if (this.state.position.side === this.state.userSide) await this.user(move)
      else {
        await this.engine(move)
        // Waits out the default `aiMoveMinDelayMs`, before which an answered move may not be on
        // the board yet.
        await this.clock.advance(2000)
      }
    }
  }
}
