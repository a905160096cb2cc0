import type { Clock } from '@/core/clock'
import type { RefereeAction } from '@/core/protocol/engine'
import type { Side } from '@/rules/board'
import type { RefereeVerdict } from '@/rules/referee-verdict'
import { usageEventAiRefereeTimeout } from '@/utils/usage/usage-events'
import type { UsageEvent, UsageFields } from '@/utils/usage/usage-tracker'
import type { AiMover } from '../ai-game'
import { EndConfirmTimer, type LocalEnd } from './end-confirm-timer'
import { parseRefereeAck, type RefereeAck } from './referee-ack'
import type { ServerRefereeSession } from './server-referee-session'

/** The game that is refereed. */
interface RefereeHost {
  /** Changes when everything that is under way has become obsolete. */
  session(): number
  moves(): readonly string[]
  userSide(): Side
  isOver(): boolean
  /** An answer is awaited or has come. */
  changed(): void
  invalidate(): void
  endLocal(result: LocalEnd['result'], reason: string): void
  endServer(over: RefereeVerdict): void
  notice(text: string): void
  requestAiMove(): void
  resync(moves: readonly string[]): void
  trackLevel(): UsageFields
}

interface ArbiterOptions {
  clock: Clock
  track(event: UsageEvent, fields: UsageFields): void
}

const refusals: Record<RefereeAction, string> = { draw: '对方拒绝议和', resign: '初始步数太少，拒绝认输', leave: '初始步数太少，拒绝认输' }
const endReasons: Record<RefereeAction, string> = { draw: '我方求和', resign: '我方认输', leave: '我方强退' }

/** Brings together what the app and what the service's referee find: the service decides as long as it answers. */
export class AiRefereeArbiter {
  readonly srv: ServerRefereeSession
  private readonly host: RefereeHost
  private readonly options: ArbiterOptions
  private readonly timer: EndConfirmTimer
  /** A draw offer, a resignation or a leave is on its way. */
  private ending = false

  constructor(srv: ServerRefereeSession, host: RefereeHost, options: ArbiterOptions) {
    this.srv = srv
    this.host = host
    this.options = options
    this.timer = new EndConfirmTimer(options.clock)
  }

  isServer(): boolean {
    return this.srv.isServer()
  }

  busy(): boolean {
    return this.hasPending() || this.ending
  }

  isEnding(): boolean {
    return this.ending
  }

  hasPending(): boolean {
    return this.timer.pending !== null
  }

  clear(): void {
    this.timer.clear()
    this.ending = false
  }

  hold(end: LocalEnd): void {
    this.timer.pending = end
  }

  /** After a ply whose end is held; `ack` came with an engine move. */
  awaitConfirm(by: AiMover, ack: RefereeAck | null): void {
    if (by === 'ai' && ack?.state === 'play') this.timer.cancelUnlessNoMove()
    if (!this.hasPending()) return
    const session = this.host.session()
    this.timer.arm(() => {
      if (this.host.session() === session) this.finalize(true)
    })
    // The answer carries the verdict on the user's move.
    if (by === 'user') this.host.requestAiMove()
  }

  /** The app's own verdict stands. */
  finalize(tracked: boolean): void {
    const end = this.timer.pending
    this.timer.clear()
    if (!end) return
    if (tracked) this.options.track(usageEventAiRefereeTimeout, { reason: end.reason, ...this.host.trackLevel() })
    this.host.invalidate()
    this.host.endLocal(end.result, end.reason)
  }

  /** The block in the reply to an engine request. */
  onAck(block: unknown): void {
    const ack = parseRefereeAck(block)
    if (!ack) return
    switch (ack.state) {
      case 'over':
        return this.host.endServer(ack.over)
      case 'resync':
        return this.host.resync(ack.mmMoves)
      case 'off':
        this.srv.off()
        return this.finalize(false)
      case 'play':
        if (ack.warning) this.host.notice(ack.warning)
        return this.timer.cancelUnlessNoMove()
      default:
        ack satisfies never
    }
  }

  /** The same block when the engine's move has overtaken it: only its warning is still news. */
  onLateAck(block: unknown): void {
    const ack = parseRefereeAck(block)
    if (ack?.state === 'play' && ack.warning && !this.host.isOver()) this.host.notice(ack.warning)
  }

  /** The block that came with an engine move; "repeated" when the whole push was here before. */
  onPush(block: unknown): RefereeAck | null | 'repeated' {
    if (!this.isServer()) return null
    const ack = parseRefereeAck(block)
    if ((ack?.state === 'play' || ack?.state === 'over') && !this.srv.acceptIdx(ack.idx)) return 'repeated'
    // The reply that would have said so may be lost.
    if (ack?.state === 'play') this.timer.cancelUnlessNoMove()
    return ack
  }

  async end(action: RefereeAction): Promise<void> {
    if (this.ending || (action === 'draw' && this.hasPending())) return
    this.ending = true
    const { host } = this
    const session = host.session()
    host.changed()
    const answer = await this.srv.end(action, host.moves())
    if (host.session() !== session || host.isOver()) return
    this.ending = false
    host.changed()
    const loss = host.userSide() === 'red' ? 2 : 1
    const end = { result: action === 'draw' ? 3 : loss, reason: endReasons[action] } as const
    if (answer?.accepted) return host.endServer(answer.over ?? { ...end, chessid: 0, flags: '' })
    if (answer) {
      host.notice(answer.message || refusals[action])
      if (answer.resync) host.resync(answer.resync)
    } else if (action === 'draw') {
      host.notice('网络异常，求和未送达，请稍后再试')
    } else {
      host.invalidate()
      host.endLocal(end.result, end.reason)
    }
  }

  /** The user goes; what the service says to it doesn't matter any more. */
  abandon(): void {
    if (this.isServer() && !this.host.isOver()) void this.srv.end('leave', this.host.moves())
  }
}
