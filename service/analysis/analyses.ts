/*
 * Answers analysis requests with pushes: library rows or an ending's table, evaluations of growing
 * depth, or a move for the computer. `ask` checks a request, files it under its socket and
 * instance, and lets `work` run on without waiting for it. What is found goes through `tell`,
 * which drops it once the request is aborted and otherwise remembers it, so that the same question
 * asked again is answered from memory. Engine scores are kept for the side to move and turned for
 * the app only in `push`.
 */
import { pause } from '@/core/late'
import type { AnalysisPush, AnalysisRequest, AnalysisResult, EndingRow } from '@/core/protocol/engine'
import { pushAnalyseAnalyseData } from '@/core/protocol/routes'
import { words } from '@/core/protocol/words'
import { legalMoves } from '@/rules/legality'
import { formatPosition } from '@/rules/position'
import type { Connection } from '../core/connections'
import type { Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import type { EndingMove } from '../endings/ending-move'
import type { EndingTables } from '../endings/ending-tables'
import { chooseMove } from '../engine/choice'
import { noteFailure, type EnginePool } from '../engine/engine-pool'
import { efforts, scoreOf, type Evaluation, type Evaluations } from '../engine/evaluations'
import { GameJudge } from '../engine/game-judge'
import { positionInGame } from '../engine/game-moves'
import { allowedLevel, levelRows, strengthFor } from '../engine/levels'
import { endWord } from '../engine/position'
import type { Line } from '../engine/search'
import type { Orders } from '../orders/orders'
import type { GameReviews } from '../tutor/game-reviews'
import type { Asked } from '../wire/input'
import type { Call } from '../wire/registry'
import { readAnalysis, type AnalysisTask } from './analysis-task'
import type { OpeningBook } from './opening-book'

interface Parts {
  /** Those that play: the levels are tuned to them. */
  engines: EnginePool
  endings: EndingTables
  evaluations: Evaluations
  openingBook: OpeningBook
  orders: Orders
  reviews: GameReviews
}

type EngineResult = AnalysisResult & { type: 1 }

interface Running {
  /**
   * Replaced when the question is repeated, so results still to come carry the newest number.
   */
  task: AnalysisTask
  control: AbortController
  /** The newest results, for whoever repeats the request: what the library said, and the engine. */
  said: { library?: AnalysisResult; engine?: EngineResult }
}

const mostRows = 8
/** A few hundredths of a second deep, and seldom changed by the depths after it. */
const sightDepth = 8
/**
 * Counted per socket, where a move to play and a plain analysis of one board take two places.
 */
const mostInstances = 12
const longestMove = 15_000
/** As long as the tables of the largest ending take. */
const mostLooks = 600

/** Analyses positions for the app's boards: a request is acknowledged, the results follow as pushes. */
export class Analyses {
  private readonly core: Core
  private readonly parts: Parts
  /** The newest request of each instance of a socket. */
  private readonly running = new WeakMap<Connection, Map<string, Running>>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /**
   * Throws for a request that is refused, before anything is filed, so the analyses already
   * running go on. Later failures only reach the log of `noteFailure`.
   */
  ask(call: Call, body: Asked<AnalysisRequest>): void {
    const { connection, uid } = call
    if (!connection) throw badRequest()
    const task = readAnalysis(body)
    if (task.echo.isDepth === '-1' && !this.isMember(uid)) throw refuse(`该引擎需开通AI会员（${words.paidEngine}）`)

    const instances = this.running.get(connection) ?? new Map<string, Running>()
    this.running.set(connection, instances)
    // A move to play and the plain analysis of the same position are asked as a pair.
    const key = `${task.instance} ${task.echo.isAiPlay}`
    const known = instances.get(key)
    // An aborted entry stays in the map after `stopHigh` or a failure. It must not count as known,
    // or the repeat would wait for results that never come.
    if (known && !known.control.signal.aborted && questionOf(known.task) === questionOf(task)) {
      known.task = task
      for (const result of Object.values(known.said)) this.push(call, task, result)
      return
    }
    known?.control.abort()
    const next: Running = { task, control: new AbortController(), said: {} }
    // Setting an existing key would leave it in its old place. Deleting it first moves it to the
    // end, so the loop below drops those whose question is oldest: of 13 entries the first, of 12
    // none.
    instances.delete(key)
    instances.set(key, next)
    for (const [oldest, { control }] of [...instances].slice(0, -mostInstances)) {
      control.abort()
      instances.delete(oldest)
    }
    this.work(call, next).catch((error: unknown) => {
      // Whoever asks again has a new search.
      next.control.abort()
      noteFailure(error)
    })
  }

  /** Ends the analyses of the high engines. */
  stopHigh({ connection }: Call): void {
    const instances = connection && this.running.get(connection)
    for (const { task, control } of instances?.values() ?? []) if (task.echo.isDepth === '-1' && !task.echo.isAiPlay) control.abort()
  }

  private isMember(uid: number): boolean {
    return this.parts.orders.membership(uid).ai
  }

  /**
   * Library first, as it needs no engine; then a quick evaluation; then, if the board stays in
   * view, a longer one. A position without legal moves ends before any search, with the lowest
   * score for the side to move.
   */
  private async work(call: Call, running: Running): Promise<void> {
    const { position, echo, wantsLibrary, wantsDepth, only } = running.task
    if (wantsLibrary && !echo.isAiPlay) {
      this.tell(call, running, this.lookUp(call, running.task))
      // Runs beside the engine's work and has its own catch, so a failure here doesn't abort the
      // search.
      this.followEnding(call, running).catch(noteFailure)
    }
    if (legalMoves(position).length === 0) return this.tell(call, running, { type: 1, result: endWord(position), score: -30_000, depth: 1 })
    if (echo.isAiPlay) return this.tell(call, running, await this.choose(call, running))

    const { evaluations, openingBook } = this.parts
    const isKjk = openingBook.isBook(position)
    const claim = { owner: call.uid, signal: running.control.signal }
    const tell = (found: Evaluation | null): void => this.tell(call, running, found && { ...resultOf(found), ...(isKjk && { isKjk }) })
    const first = await evaluations.find(position, wantsLibrary ? efforts.look : efforts.glance, claim, only, wantsDepth ? this.firstSight(tell) : undefined)
    tell(first)
    const isHigh = echo.isDepth === '-1'
    const further = isHigh ? (echo.engineIndex === 2 ? efforts.longestStudy : efforts.longStudy) : efforts.study
    // An object, because `hear` raises the depth while the search runs. With 12 told, heard lines
    // of depth 11 and 12 are dropped and 18 is pushed.
    const told = { depth: first?.lines.at(-1)?.depth ?? 0 }
    if (!wantsDepth || told.depth >= further.enough || claim.signal.aborted || !this.core.connections.isOnline(call.uid)) return
    // The app joins what a high engine says; of the normal one each answer takes the place of the one before.
    const hear = isHigh && ((line: Line): void => {
      if (line.depth <= told.depth) return
      told.depth = line.depth
      tell({ lines: [line] })
    })
    const deepest = await evaluations.find(position, further, claim, only, hear || undefined)
    // The same array of lines means that the longer search brought nothing new, and a second push
    // would only repeat the first.
    if (deepest !== null && deepest.lines !== first?.lines) tell(deepest)
  }

  /** Who looks at a board sees the first lines that are worth it while the engine goes on. */
  private firstSight(tell: (found: Evaluation) => void): (line: Line) => void {
    const lines: Line[] = []
    let isTold = false
    return (line) => {
      lines.push(line)
      if (isTold || line.depth < sightDepth) return
      isTold = true
      tell({ lines: [...lines] })
    }
  }

  /** An ending whose table is being made follows as soon as it is there. */
  private async followEnding(call: Call, running: Running): Promise<void> {
    const { clock, connections } = this.core
    const { endings } = this.parts
    const { position } = running.task
    if (!endings.knows(position) || endings.find(position)) return
    // 600 looks a second apart make ten minutes. A request that was aborted, or whose user has
    // gone, ends at the next look.
    for (let looks = 0; looks < mostLooks; looks++) {
      await pause(clock, 1000)
      if (running.control.signal.aborted || !connections.isOnline(call.uid)) return
      if (endings.find(position)) return this.tell(call, running, this.lookUp(call, running.task))
    }
  }

  /**
   * A finished ending table takes the place of the library. Kinds 3 and 4 are for members; others
   * get an empty list, not a refusal.
   */
  private lookUp({ uid }: Call, { position, echo: { isStartLibrary: kind } }: AnalysisTask): AnalysisResult {
    const ending = this.parts.endings.find(position)
    if (ending) return { type: 2, result: ending.map(endingRow) }
    const isOpen = kind < 3 || this.isMember(uid)
    const result = isOpen ? this.parts.openingBook.find(kind, position) : []
    return { type: 0, result, followed: this.parts.openingBook.followed(position, result) }
  }

  private async choose({ uid }: Call, { task, control }: Running): Promise<EngineResult | null> {
    const { position, game, level, movetime, ply, only } = task
    const isMember = this.isMember(uid)
    const { endings } = this.parts
    // An ending is there to be learned: nobody errs on purpose.
    const isSteady = level === null || endings.knows(position)
    const strength = strengthFor(isSteady ? '17' : levelRows[allowedLevel(level, isMember)]!.level, isMember)
    // The shorter of the level's limit and the request's. A requested 0 means no limit and falls
    // back to 15 seconds.
    const limit = Math.min(strength.movetime ?? longestMove, movetime || longestMove)
    const allowed = game ? new GameJudge(game.start).withoutLoss(game.moves, only) : only
    // Takes the table's first permitted move and spares the engine. Without a restriction, or with
    // an empty one, the first row serves; if no row is permitted, the engine chooses.
    const ending = endings.find(position)?.find(({ move }) => !allowed?.length || allowed.includes(move))
    if (ending) return resultOf({ lines: [endingLine(ending)] })
    const choice = await chooseMove({
      position: game ? positionInGame(game.start, game.moves) : position,
      strength: { ...strength, movetime: limit }, ply, only: allowed, random: this.core.random,
      search: (search) => this.parts.engines.run(search, { urgency: 'move', owner: uid, signal: control.signal }),
    })
    return choice && resultOf({ lines: [choice] })
  }

  private tell(call: Call, running: Running, result: AnalysisResult | null): void {
    if (!result || running.control.signal.aborted) return
    if (result.type === 1) {
      running.said.engine = result
      this.keep(call, running.task, result)
    }
    else running.said.library = result
    this.push(call, running.task, result)
  }

  private keep({ uid }: Call, { chessid, position, ply }: AnalysisTask, { result, score }: EngineResult): void {
    if (!chessid) return
    // Rows run from deepest to shallowest, so the first move of the first row is the best known. A
    // finished game has a word instead of rows and gives an empty string.
    const best = typeof result === 'string' ? '' : result[0]?.[2][0] ?? ''
    // Reviews keep scores as red sees them: 30 with black to move is kept as -30.
    this.parts.reviews.keep(uid, chessid, position, { ply, score: position.side === 'red' ? score : 0 - score, best })
  }

  private push({ uid, connection }: Call, task: AnalysisTask, result: AnalysisResult): void {
    // Turned here and not when remembered, because a repeat may name the other side as the one
    // that began the line.
    const push: AnalysisPush = { ...(result.type === 1 ? turned(result, task) : result), movesIndex: task.ply, params: task.echo }
    this.core.connections.push(uid, pushAnalyseAnalyseData, push, connection)
  }
}

/** An engine's results count for the side to move, the app wants them for the side that began the line. */
function turned(found: EngineResult, { position, blackBegan }: AnalysisTask): EngineResult {
  if ((position.side === 'black') === blackBegan) return found
  const { result, score } = found
  // Subtracting from 0 keeps an even score at 0, where a minus sign would make it -0.
  const rows = typeof result === 'string' ? result : result.map(([depth, value, moves]): typeof result[number] => [depth, 0 - value, moves])
  return { ...found, result: rows, score: 0 - score }
}

/** Questions with the same text have the same answer, under whatever number they are asked. */
function questionOf({ position, game, only, level, movetime, wantsLibrary, wantsDepth, echo }: AnalysisTask): string {
  const { currentId, isAiPlay, isDepth, engineIndex, isStartLibrary } = echo
  // The kind of library counts only when the library is wanted, so a change of it alone doesn't
  // start a plain analysis anew.
  const rest = isAiPlay ? [game, level, movetime] : [isDepth, engineIndex, wantsLibrary && isStartLibrary, wantsDepth]
  return JSON.stringify([currentId, formatPosition(position), only, ...rest])
}

const endingWords = { win: '胜', draw: '和', loss: '负' } as const

function endingRow({ move, result, plies }: EndingMove): EndingRow {
  return [move, '', endingWords[result], result === 'draw' ? '' : `杀-${plies}`]
}

function endingLine({ move, result, plies }: EndingMove): Line {
  // A nearer mate scores higher: a win in 5 plies is 29,995, in 9 it is 29,991. For a loss the
  // signs are reversed, so the longer defence is better.
  const mate = 30_000 - plies
  return { depth: Math.max(1, plies), score: result === 'draw' ? 0 : result === 'win' ? mate : -mate, moves: [move] }
}

function resultOf(evaluation: Evaluation): EngineResult {
  // Keeps the last eight lines and puts the deepest first: depths 1 to 12 become 12 down to 5.
  // `map` has made a new array, so `reverse` leaves the evaluation's own lines in order.
  const rows = evaluation.lines.slice(-mostRows).map(({ depth, score, moves }: Line): [number, number, string[]] => [depth, score, moves])
  return { type: 1, result: rows.reverse(), score: scoreOf(evaluation), depth: evaluation.lines.at(-1)?.depth ?? 1 }
}
