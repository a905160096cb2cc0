/*
 * Works through a queue of plies with a single loop: each attempt sends one request and stays open
 * until a scored push, a refusal, a timeout or a change of plan settles it. Replies don't come
 * back from the request itself but through the subscription, where they are matched by instance,
 * sequence number and position. That is why a late reply can still be reported after its attempt
 * has ended. Scored plies and used tries are remembered per ply until a rewind or reset forgets
 * them.
 */
import type { Clock } from '@/core/clock'
import { libraryKinds, type AnalysisRequest } from '@/core/protocol/engine'
import { succeeded } from '@/core/protocol/result'
import type { EngineService } from '@/network/play/engine-service'
import {
  analysisReplySource, engineReplyScore, isReplyForInstance, replyCurrentId, replySeqNo, unwrapAnalysisReply,
} from '@/rules/analysis/analysis-reply'
import { buildAnalysisRequest } from '@/rules/analysis/analysis-request'
import { firstTwoTipSteps, parseEngineLines } from '@/rules/analysis/engine-line'
import { orientScore } from '@/rules/analysis/score-text'
import { normalizeIccsMove } from '@/rules/move-text'
import { isSamePosition, positionsAlong, type Position } from '@/rules/position'

export interface StepReport {
  /** The ply after which the position stands. */
  idx: number
  /** As red sees it; null when the reply had none. */
  score: number | null
  /**
   * 0 when the reply held no line that could be read.
   */
  depth: number
  /** The best line's first two moves, as the engine wrote them. */
  tipsStep: string[]
}

interface StepAnalyserOptions {
  clock: Clock
  game: Pick<EngineService, 'getData' | 'onAnalyseAnalyseData'>
  ensureConnected(): Promise<void>
  onStep(report: StepReport): void
  /** False: only the positions that are asked for, not those before them. */
  backfill?: boolean
}

/**
 * The request being waited for; `settle` ends the wait and tells the loop whether a score came.
 */
interface Attempt {
  ply: number
  seq: number
  settle(hasScore: boolean): void
}

const replyMs = 12_000
const mostTries = 2

/**
 * Gives each analyser its own id, by which it knows its replies among all that are pushed.
 */
let aiStepAnalyserSeq = 0

/** Has the positions of a line analysed, one at a time and the one that is asked for first. */
export class StepAnalyser {
  private readonly options: StepAnalyserOptions
  private readonly instId = `air${++aiStepAnalyserSeq}`
  private readonly unsubscribe: () => void
  private disposed = false
  private running = false

  private positions: Position[] = []
  private moves: string[] = []
  private current = -1

  private queue: number[] = []
  private readonly done = new Set<number>()
  private readonly tries = new Map<number, number>()
  /**
   * Runs on through `reset`, so a reply from an old game can't carry the number of a new request.
   */
  private seq = 0
  /** The position of each request: a reply counts as long as the line still has it there. */
  private readonly asked = new Map<number, Position>()
  private inFlight: Attempt | null = null

  constructor(options: StepAnalyserOptions) {
    this.options = options
    this.unsubscribe = options.game.onAnalyseAnalyseData((push) => this.onPush(push))
  }

  /** `idx` plies of `moves` lead to the position that is wanted first. */
  analyseAt(start: Position, moves: readonly string[], idx: number): void {
    if (this.disposed) return
    this.current = idx
    this.moves = moves.map(normalizeIccsMove).filter(Boolean)
    this.positions = positionsAlong(start, this.moves)

    // An attempt that is given up for another ply gets its try back, as it didn't fail: a count of
    // 1 returns to 0. The loop wakes after this method has put the new queue in place.
    const { inFlight } = this
    if (inFlight && inFlight.ply !== idx) {
      this.tries.set(inFlight.ply, this.triesOf(inFlight.ply) - 1)
      inFlight.settle(false)
    }
    // Nearest first: for `idx` 4 this gives 3, 2, 1, 0.
    const earlier = Array.from({ length: idx }, (_, i) => idx - 1 - i)
    // Without backfill, plies asked for earlier and still waiting stay in line behind the new one.
    const others = this.options.backfill === false ? this.queue.filter((ply) => ply !== idx) : earlier
    this.queue = [idx, ...others].filter((ply) => this.isWanted(ply))
    void this.run()
  }

  /** A new game: replies for the old one don't count. */
  reset(): void {
    this.forgetFrom(0)
    this.current = -1
    this.positions = []
    this.asked.clear()
  }

  /** The plies from this one on were taken back. */
  rewindTo(ply: number): void {
    // With `ply` 2, positions 0 to 2 and two moves remain, but position 2 counts as not yet
    // analysed.
    this.forgetFrom(ply)
    this.positions.length = Math.min(this.positions.length, ply + 1)
    this.moves.length = Math.min(this.moves.length, ply)
  }

  private forgetFrom(ply: number): void {
    this.queue = []
    for (const known of this.done) if (known >= ply) this.done.delete(known)
    for (const known of this.tries.keys()) if (known >= ply) this.tries.delete(known)
    // The loop goes on only after the caller has shortened `positions`, so a ply that is gone
    // isn't queued again.
    if (this.inFlight && this.inFlight.ply >= ply) this.inFlight.settle(false)
  }

  dispose(): void {
    this.disposed = true
    this.queue = []
    this.inFlight?.settle(false)
    this.unsubscribe()
  }

  private triesOf(ply: number): number {
    return this.tries.get(ply) ?? 0
  }

  /**
   * Keeps the queue finite: a ply drops out once it has a score, has used its tries or is no
   * longer on the line.
   */
  private isWanted(ply: number): boolean {
    return ply < this.positions.length && !this.done.has(ply) && this.triesOf(ply) < mostTries
  }

  private async run(): Promise<void> {
    // A loop that is already running picks up the changed queue; a second one would put two
    // requests in flight.
    if (this.running) return
    this.running = true
    for (let ply = this.queue.shift(); ply !== undefined; ply = this.queue.shift()) {
      // A late reply may have scored this ply while it stood in the queue.
      if (!this.isWanted(ply)) continue
      this.tries.set(ply, this.triesOf(ply) + 1)
      const hasScore = await this.attempt(ply)
      // A failed ply goes to the back, so the others have their turn before its second try.
      if (!hasScore && !this.disposed && this.isWanted(ply) && !this.queue.includes(ply)) this.queue.push(ply)
    }
    this.running = false
  }

  private attempt(ply: number): Promise<boolean> {
    const seq = ++this.seq
    // The ply that was asked for gets type 'all', the ones filled in around it get 'analyse'.
    const request = buildAnalysisRequest({
      positions: this.positions,
      moveLines: this.moves,
      idx: ply,
      engineLevel: '17',
      engineIndex: 1,
      libraryKind: libraryKinds.masters,
      instId: this.instId,
      seq,
      nodeId: ply,
      type: ply === this.current ? 'all' : 'analyse',
      caltime: '0',
    })
    if (!request) return Promise.resolve(false)
    // Kept after the attempt ends, so that a reply past the time limit can still be matched.
    this.asked.set(seq, this.positions[ply])
    return new Promise((resolve) => {
      let stopTimer = () => {}
      // Compares the attempt itself and not its ply, so an old timer or promise can't close a
      // later attempt for the same ply.
      const isOpen = () => this.inFlight === attempt
      const attempt: Attempt = {
        ply,
        seq,
        settle: (hasScore) => {
          if (!isOpen()) return
          this.inFlight = null
          stopTimer()
          resolve(hasScore)
        },
      }
      this.inFlight = attempt
      void this.send(request, isOpen).then((isAccepted) => {
        // The 12 s start once the service has accepted, so time spent connecting doesn't count. If
        // the score came before that, no timer is set.
        if (!isAccepted) attempt.settle(false)
        else if (isOpen()) stopTimer = this.options.clock.after(replyMs, () => attempt.settle(false))
      })
    })
  }

  private async send(request: AnalysisRequest, isOpen: () => boolean): Promise<boolean> {
    const { game, ensureConnected } = this.options
    try {
      await ensureConnected()
      // An attempt that was dropped while the connection was being made isn't sent.
      return isOpen() && succeeded(await game.getData(request, isOpen))
    } catch {
      // No connection or no answer: the position has another try.
      return false
    }
  }

  private onPush(push: unknown): void {
    const reply = unwrapAnalysisReply(push)
    if (!reply || analysisReplySource(reply) !== 'engine' || !isReplyForInstance(reply, this.instId)) return
    const seq = replySeqNo(reply)
    const ply = replyCurrentId(reply)
    const asked = seq !== null && this.asked.get(seq)
    const position = ply !== null && this.positions[ply]
    // The same ply may hold another position after moves were taken back and replaced; its old
    // reply must not be reported.
    if (!asked || !position || !isSamePosition(asked, position)) return
    const first = this.positions[0].side
    const found = engineReplyScore(reply)
    const score = found === null ? null : orientScore(found, first)
    const lines = parseEngineLines(reply, position, first)
    // Marked before the report goes out, so a handler that calls `analyseAt` at once doesn't have
    // the ply asked for again.
    if (score !== null) this.done.add(ply)
    this.options.onStep({ idx: ply, score, depth: lines[0]?.depth ?? 0, tipsStep: firstTwoTipSteps(lines) })
    // A reply to an earlier request leaves the present attempt open, and so does one without a
    // score.
    if (score !== null && this.inFlight?.seq === seq) this.inFlight.settle(true)
  }
}
