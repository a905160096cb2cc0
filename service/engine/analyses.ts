/*
 * Answers analysis requests by pushes to the socket that asked. `ask` replaces the older request
 * of the same instance and starts `work`, which searches in one or two passes, or chooses a move,
 * and hands each result to `tell`. That drops results of aborted requests and remembers the
 * others, so that a repeated request can be answered without a search. Remembered scores count for
 * the side to move, and `push` turns them on each sending.
 */
import type { AnalysisPush } from '@/core/protocol/engine'
import { words } from '@/core/protocol/words'
import { pushAnalyseAnalyseData } from '@/core/protocol/routes'
import type { Connection } from '../core/connections'
import type { Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import type { Orders } from '../orders/orders'
import type { Body } from '../wire/input'
import type { Call } from '../wire/registry'
import { chooseMove } from './choice'
import { noteFailure, type EnginePool } from './engine-pool'
import { efforts, scoreOf, type Evaluation, type Evaluations } from './evaluations'
import { allowedLevel, levelRows, strengthFor } from './levels'
import { endWord, legalMoves, positionText } from './position'
import { readAnalysis, type AnalysisTask } from './requests'
import type { Line } from './search'

interface Parts {
  engines: EnginePool
  evaluations: Evaluations
  orders: Orders
}

type Result = Omit<AnalysisPush & { type: 1 }, 'movesIndex' | 'params'>

interface Running {
  task: AnalysisTask
  control: AbortController
  /** Sent again to whoever repeats the request. */
  last?: Result
}

const mostRows = 8
const mostInstances = 12
const longestMove = 10_000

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

  ask(call: Call, body: Body): void {
    const { connection, uid } = call
    if (!connection) throw badRequest()
    const task = readAnalysis(body)
    // Refused before the older request is touched, so a search that is running goes on.
    if (task.echo.isDepth === '-1' && !this.parts.orders.membership(uid).ai) throw refuse(`该引擎需开通AI会员（${words.paidEngine}）`)

    const instances = this.running.get(connection) ?? new Map<string, Running>()
    this.running.set(connection, instances)
    // A move to play and the plain analysis of the same position are asked as a pair.
    const key = `${task.instance} ${task.echo.isAiPlay}`
    const known = instances.get(key)
    if (known && isRepeated(known.task, task)) {
      // A search still at work reads the task when it tells, so its results go out under the
      // numbers of the newest request. Without a result so far nothing is sent now.
      known.task = task
      if (known.last) this.push(call, task, known.last)
      return
    }
    known?.control.abort()
    const next: Running = { task, control: new AbortController() }
    // A map keeps the place of a key that is set again. Deleting it first moves it to the end, so
    // the loop below drops the instances that were asked for longest ago.
    instances.delete(key)
    instances.set(key, next)
    // With 12 instances or fewer the slice is empty, with 13 it holds the first one.
    for (const [oldest, { control }] of [...instances].slice(0, -mostInstances)) {
      control.abort()
      instances.delete(oldest)
    }
    // Nobody waits for this, so a failure has to be caught here.
    this.work(call, next).catch(noteFailure)
  }

  /** Ends the searches of the high engines. */
  stopHigh({ connection }: Call): void {
    const instances = connection && this.running.get(connection)
    for (const { task, control } of instances?.values() ?? []) if (task.echo.isDepth === '-1') control.abort()
  }

  private async work(call: Call, running: Running): Promise<void> {
    const { position, echo, wantsLibrary, wantsDepth, only } = running.task
    const claim = { owner: call.uid, signal: running.control.signal }
    if (wantsLibrary && !echo.isAiPlay) {
      this.core.connections.push(call.uid, pushAnalyseAnalyseData, { type: 0, result: [], ...echoOf(running.task) }, call.connection)
    }
    // A side without a legal move has lost, in check or not, so no engine is needed for the lowest
    // score.
    if (legalMoves(position).length === 0) return this.tell(call, running, { type: 1, result: endWord(position), score: -30_000, depth: 1 })
    if (echo.isAiPlay) return this.tell(call, running, await this.choose(call, running))

    const { evaluations } = this.parts
    // The first pass is short and gives the board something to show, and the second one below
    // replaces it.
    const first = await evaluations.find(position, wantsLibrary ? efforts.look : efforts.glance, claim, only)
    this.tell(call, running, first && resultOf(first))
    const further = echo.isDepth === '-1' ? efforts.longStudy : efforts.study
    // A first result that is already deep enough saves the second pass. No result counts as depth
    // 0.
    const isDeep = (first?.lines.at(-1)?.depth ?? 0) >= further.enough
    if (!wantsDepth || isDeep || claim.signal.aborted || !this.core.connections.isOnline(call.uid)) return
    const deeper = await evaluations.find(position, further, claim, only)
    this.tell(call, running, deeper && resultOf(deeper))
  }

  private async choose({ uid }: Call, { task, control }: Running): Promise<Result | null> {
    const { position, level, movetime, ply, only } = task
    const isMember = this.parts.orders.membership(uid).ai
    const strength = strengthFor(level === null ? '17' : levelRows[allowedLevel(level, isMember)]!.level, isMember)
    // `||` also takes a `movetime` of 0 as no wish: without a limit of the level, 3000 stays 3000
    // and 0 becomes 10000. The lower of both limits holds.
    const limit = Math.min(strength.movetime ?? longestMove, movetime || longestMove)
    const choice = await chooseMove({
      position, strength: { ...strength, movetime: limit }, ply, only, random: this.core.random,
      search: (search) => this.parts.engines.run(search, { urgency: 'move', owner: uid, signal: control.signal }),
    })
    return choice && resultOf({ lines: [choice] })
  }

  private tell(call: Call, running: Running, result: Result | null): void {
    // The search may have been replaced while it ran, and its late result must neither be shown
    // nor be remembered.
    if (!result || running.control.signal.aborted) return
    running.last = result
    this.push(call, running.task, result)
  }

  /** The results so far count for the side to move, the app wants them for the side that began the line. */
  private push({ uid, connection }: Call, task: AnalysisTask, { result, score, ...rest }: Result): void {
    // With black to move in a line that black began, 120 stays 120. With red to move in the same
    // line it becomes -120.
    const isBeginner = (task.position.side === 'black') === task.blackBegan
    // Zero is left as it is, since turning it would give -0.
    const turned = (value: number): number => (isBeginner || value === 0 ? value : -value)
    // The word for a finished game has no rows to turn. Otherwise new rows are made, so that the
    // remembered result keeps its signs for the next sending.
    const rows = typeof result === 'string' ? result : result.map(([depth, value, moves]): typeof result[number] => [depth, turned(value), moves])
    this.core.connections.push(uid, pushAnalyseAnalyseData, { ...rest, result: rows, score: turned(score), ...echoOf(task) }, connection)
  }
}

function echoOf({ ply, echo }: AnalysisTask): Pick<AnalysisPush, 'movesIndex' | 'params'> {
  return { movesIndex: ply, params: echo }
}

/** The move of the engine that plays is asked for again under new numbers. */
function isRepeated(known: AnalysisTask, asked: AnalysisTask): boolean {
  if (known.echo.reqId === asked.echo.reqId) return true
  // The position is compared too, so that the same `currentId` after another move starts a new
  // search.
  return asked.echo.isAiPlay && known.echo.currentId === asked.echo.currentId && positionText(known.position) === positionText(asked.position)
}

function resultOf(evaluation: Evaluation): Result {
  // The last lines are kept and turned round: of ten lines the app gets the tenth first and the
  // third last.
  const rows = evaluation.lines.slice(-mostRows).map(({ depth, score, moves }: Line): [number, number, string[]] => [depth, score, moves])
  return { type: 1, result: rows.reverse(), score: scoreOf(evaluation), depth: evaluation.lines.at(-1)?.depth ?? 1 }
}
