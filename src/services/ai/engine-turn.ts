/*
 * Runs one engine turn at a time: a request built from the played line goes out, the reply to it
 * only acknowledges or refuses, and the move itself arrives as a push. The latest request is the
 * one that counts, and code that resumes after a wait compares its own request with it by
 * identity. A push has to fit that request's session, generation and ply count; its move is then
 * checked for legality, held back to the minimum delay and handed to the host. Failed sends wait
 * for the watchdog or a reconnect, while an ordinary refusal or an illegal move leads to a random
 * legal one.
 */
import type { Clock } from '@/core/clock'
import { isPlainObject, record, type FieldsOf } from '@/core/json'
import type { BestMoveParams, BestMovePush } from '@/core/protocol/engine'
import { sessionLostErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { words } from '@/core/protocol/words'
import type { EngineService } from '@/network/play/engine-service'
import { legalMoves } from '@/rules/legality'
import { normalizeIccsMove } from '@/rules/move-text'
import { bestMoveEndPattern } from '@/rules/referee-verdict'
import { numberOr } from '@/rules/value'
import { usageEventAiMoveFail, usageEventAiMoveResend } from '@/utils/usage/usage-events'
import type { UsageFields } from '@/utils/usage/usage-tracker'
import type { AiGameConfig, AiMover } from './ai-game'
import { aiMoveRequest, buildBestMoveRequest, type AiMoveRequest } from './ai-move-request'
import { AiRequestWatchdog, type WatchdogOptions } from './ai-request-watchdog'
import { changeMoveText } from './change-move'
import type { PlayedLine } from './played-line'
import type { AiRefereeArbiter } from './referee/ai-referee-arbiter'
import type { RefereeAck } from './referee/referee-ack'

export interface EngineTurnOptions extends WatchdogOptions {
  clock: Clock
  game: Pick<EngineService, 'getBestMove' | 'getScore'>
  ensureConnected(): Promise<void>
  random(): number
  hasLogin(): boolean
  /** The engine never seems to answer at once. */
  aiMoveMinDelayMs: number
  trace(text: string): void
}

/** The game that the engine plays in. */
interface EngineTurnHost {
  session(): number
  line(): PlayedLine
  config(): AiGameConfig
  referee(): AiRefereeArbiter | null
  /** The flags are others now. */
  changed(): void
  notice(message: string): void
  /**
   * A move picked at random goes out as "fallback", with null for both `score` and `ack`.
   */
  play(iccs: string, by: Exclude<AiMover, 'user'>, score: number | null, ack: RefereeAck | null): void
  /** The engine's side has no move. */
  engineLost(reason: string): void
  endServer(over: Extract<RefereeAck, { state: 'over' }>['over']): void
}

const idle = { thinking: false, thinkingSlow: false, netStalled: false }

/** Gets the engine's move: asks the service, waits for its push, and plays at random when the engine fails. */
export class EngineTurn {
  /**
   * Replaced as a whole on a change, not altered in place. The host is told each time except in
   * `stop`, which leaves that to its caller.
   */
  flags = { ...idle }
  private readonly host: EngineTurnHost
  private readonly options: EngineTurnOptions
  private readonly watchdog: AiRequestWatchdog
  /**
   * Goes up with each request and isn't reset by `stop`, so a push that echoes an older number
   * can't match a later request.
   */
  private generation = 0
  /** The request whose answer counts. */
  private active: AiMoveRequest | null = null
  /** Its answer is here and waits to be played. */
  private scheduled = false
  /**
   * When the current step was first asked for. A repeat of the same step leaves it alone, so time
   * lost on retries counts towards the minimum delay.
   */
  private thinkStartAt = 0
  private stopMoveTimer = () => {}
  /**
   * Survives repeats of a request, which need the same hint, and is emptied once a push is
   * accepted.
   */
  private changeMove = ''

  constructor(host: EngineTurnHost, options: EngineTurnOptions) {
    this.host = host
    this.options = options
    this.watchdog = new AiRequestWatchdog(
      {
        // While an accepted answer waits out the minimum delay, its request is still the active
        // one but needs no more watching.
        isLive: (request) => !this.isStale(request) && !this.scheduled,
        setSlow: (thinkingSlow) => this.setFlags({ thinkingSlow }),
        setStalled: () => this.setFlags({ netStalled: true }),
        reRequest: () => this.requestAiMove(),
        resend: (request) => void this.sendBestMoveRpc(request),
        trackLevel: () => this.trackLevel(),
      },
      options,
    )
  }

  /** Whatever is under way doesn't count any more. */
  stop(): void {
    // Without an active request, replies still on their way turn stale and pushes are ignored. The
    // timer has to be stopped as well, or a move accepted earlier would still be played.
    this.active = null
    this.scheduled = false
    this.stopMoveTimer()
    this.watchdog.clear()
    this.flags = { ...idle }
  }

  retry(): boolean {
    return this.watchdog.retry()
  }

  /** The judge's hint for the next request. */
  setChangeMove(hint: string): void {
    this.changeMove = hint
  }

  trackLevel(): UsageFields {
    const { levelRow } = this.host.config()
    return { level: levelRow?.index ?? -1, level_name: levelRow?.name ?? '', engine_level: levelRow?.level ?? '' }
  }

  requestAiMove(): void {
    const { clock } = this.options
    const session = this.host.session()
    const request = aiMoveRequest(this.host.line(), {
      generation: ++this.generation,
      session,
      changeMove: this.changeMove,
      config: this.host.config(),
      createdAt: clock.now(),
    })
    this.active = request
    this.scheduled = false
    // Session 4 at index 7 gives the key "4:7"; a repeat has the same key under a higher
    // generation, and so doesn't count as a new step.
    const isNewStep = this.watchdog.onRequest(request, `${session}:${request.reqIndex}`)
    if (isNewStep) this.thinkStartAt = clock.now()
    // A repeat keeps the stalled sign, which would otherwise go out with every retry; a new step
    // starts without it.
    this.flags = { thinking: true, thinkingSlow: false, netStalled: !isNewStep && this.flags.netStalled }
    this.host.changed()
    void this.sendBestMoveRpc(request)
  }

  /** The connection is back: an answer may have been lost with the old one. */
  onConnectionResumed(): void {
    // With an answer already waiting to be played nothing is lost, and a new request would reopen
    // a turn that is decided.
    if (!this.active || this.scheduled) return
    this.options.track(usageEventAiMoveResend, { why: 'resumed', ...this.trackLevel() })
    this.requestAiMove()
  }

  /** So is the line, under a connection that outlived the break: what was asked meanwhile never got there. */
  onLineBack(): void {
    if (this.active?.sendFailed && !this.scheduled) this.requestAiMove()
  }

  private isStale(request: AiMoveRequest): boolean {
    return this.active !== request
  }

  private setFlags(flags: Partial<typeof idle>): void {
    const next = { ...this.flags, ...flags }
    // `thinking` isn't compared, so a change of it alone would be dropped; the callers pass only
    // the other two.
    if (next.thinkingSlow === this.flags.thinkingSlow && next.netStalled === this.flags.netStalled) return
    this.flags = next
    this.host.changed()
  }

  private async sendBestMoveRpc(request: AiMoveRequest): Promise<void> {
    let reply: ResultRecord | null
    try {
      reply = await this.ask(request)
    } catch {
      // No connection or no answer: the watchdog sends it again.
      request.sendFailed = true
      return
    }
    if (!reply) return
    // The push can overtake this reply. When the game has gone on in the same session, the reply
    // may still hold a referee's warning that the user should see.
    if (!this.isStale(request)) this.readReply(request, reply)
    else if (request.answered && request.session === this.host.session()) this.host.referee()?.onLateAck(refereeBlock(reply))
  }

  /** Null for a request that has gone stale on the way. */
  private async ask(request: AiMoveRequest): Promise<ResultRecord | null> {
    const { game, ensureConnected, trace } = this.options
    const referee = this.host.referee()
    // Each wait here can outlast the request, hence the repeated stale checks. The referee's
    // registration has to be settled before the body is built, since its fields go into it.
    await ensureConnected()
    await referee?.srv.ready()
    if (this.isStale(request)) return null
    const changeMove = await changeMoveText(request, {
      getScore: async (board) => {
        const reply = await game.getScore({ board })
        return succeeded(reply) ? reply.data.score : null
      },
      trace,
    })
    if (this.isStale(request)) return null
    // The referee's fields are spread last, so they win over fields of the same name.
    const body = { ...buildBestMoveRequest(request, changeMove), ...referee?.srv.bestMoveExtras(request.moves) }
    return game.getBestMove(body, () => !this.isStale(request))
  }

  private readReply(request: AiMoveRequest, reply: ResultRecord): void {
    const referee = this.host.referee()
    if (succeeded(reply)) {
      request.acked = true
      if (referee?.isServer()) referee.onAck(refereeBlock(reply))
      return
    }
    // An end that the app has found is still waiting for the service's word. A refusal lets it
    // stand, without a message and without a random move after the game's end.
    if (referee?.hasPending()) return referee.finalize(true)
    if (Number(reply.errno) === sessionLostErrno) return this.onSessionLostReject(request, reply)
    this.trackReject(reply, 'random')
    this.host.notice(reply.message || 'AI 服务异常')
    // `notice` runs the host's code, which may have ended this turn.
    if (!this.isStale(request)) this.pickRandomAndApply()
  }

  private onSessionLostReject(request: AiMoveRequest, reply: ResultRecord): void {
    const hasLogin = this.options.hasLogin()
    this.trackReject(reply, hasLogin ? 'wait' : 'login')
    // With a login the request stays active and marked as unsent, so `onLineBack` can ask again.
    // Without one, waiting is pointless and the turn ends.
    if (hasLogin) {
      request.sendFailed = true
      return
    }
    this.stop()
    this.host.changed()
  }

  private trackReject({ errno, message }: ResultRecord, fallback: 'random' | 'wait' | 'login'): void {
    this.options.track(usageEventAiMoveFail, { stage: 'reject', code: errno, msg: message, fallback, ...this.trackLevel() })
  }

  handleBestMovePush(push: unknown): void {
    const answer = findAnswer(push)
    const request = this.active
    if (!answer || !request || this.scheduled) return
    const params = record<BestMoveParams>(answer.params)
    // Session and ply count must be present and equal. A missing generation passes, because its
    // default is the request's own. For a request with index 7, `movesIndex` 7 fits; `currentId`
    // is looked at only when `movesIndex` is null or missing.
    if (numberOr(params.sessionToken, null) !== request.session) return
    if (numberOr(params.requestGeneration, request.generation) !== request.generation) return
    if (numberOr(answer.movesIndex ?? params.currentId, null) !== request.reqIndex) return
    // Asked after the filters, since the referee takes note of the index: a push for another
    // request mustn't use it up. "repeated" leaves the turn open.
    const ack = this.host.referee()?.onPush(answer.referee) ?? null
    if (ack === 'repeated') return
    const score = numberOr(answer.score, null)
    this.options.trace(`push accept move=${String(answer.move)} score=${score} echo=${String(answer.movesIndex)}`)
    this.changeMove = ''
    this.scheduled = true
    request.answered = true
    this.accept(String(answer.move ?? '').trim().toLowerCase(), score, ack)
  }

  private accept(move: string, score: number | null, ack: RefereeAck | null): void {
    // The push can name an end in place of a move. The referee's verdict, if there is one, goes
    // before the app's reading of that word.
    if (bestMoveEndPattern.test(move)) {
      if (ack?.state === 'over') this.host.endServer(ack.over)
      else this.host.engineLost(move === 'checkmate' ? words.mate : words.stalemate)
      return
    }
    const iccs = normalizeIccsMove(move)
    if (this.legalMoves().includes(iccs)) return this.applyAiMoveHumanized(iccs, score, ack)
    this.host.notice('AI 着法异常，已快速应招')
    this.pickRandomAndApply()
  }

  private legalMoves(): string[] {
    return legalMoves(this.host.line().position)
  }

  private applyAiMoveHumanized(iccs: string, score: number | null, ack: RefereeAck | null): void {
    const { clock, aiMoveMinDelayMs } = this.options
    // With a minimum of 1500 ms and 400 ms gone, the move waits 1100 ms; after 2000 ms the result
    // is -500 and it is played at once.
    const wait = aiMoveMinDelayMs - (clock.now() - this.thinkStartAt)
    const play = () => this.host.play(iccs, 'ai', score, ack)
    if (wait <= 0) return play()
    this.stopMoveTimer()
    this.stopMoveTimer = clock.after(wait, play)
  }

  private pickRandomAndApply(): void {
    const moves = this.legalMoves()
    if (moves.length === 0) return this.host.engineLost(words.mate)
    // The clamp matters only if `random` gives 1: with 30 moves the index would be 30, and becomes
    // 29.
    const pick = moves[Math.min(Math.floor(this.options.random() * moves.length), moves.length - 1)]
    this.options.trace(`fallback random pick=${pick} len=${this.host.line().moves.length}`)
    this.host.play(pick, 'fallback', null, null)
  }
}

function refereeBlock({ data }: ResultRecord): unknown {
  return isPlainObject(data) ? data.referee : null
}

/** The push, or what it wraps, that names a move. */
function findAnswer(push: unknown): FieldsOf<BestMovePush> | null {
  // Looks at the push, its `data` and the `data` within that, and no deeper. The outermost object
  // with a `move` key wins, whatever the key's value.
  let value = push
  for (let depth = 0; depth < 3 && isPlainObject(value); depth++) {
    if ('move' in value) return value
    value = value.data
  }
  return null
}
