import type { Side } from '../board'
import type { Position } from '../position'
import { findChasedPieces, type ChasedPiece } from './chased-pieces'
import { foulOfType, idleCycleFoul, noFoul, sideFoulChinese, type MoveAction, type SideFoul } from './foul'
import { JudgeBoard } from './judge-board'
import { capturedPiece, maxMoves, moveFrom, packedMoveText, type PackedMove, type PackedUndo } from './packed-move'
import { letterOfPiece, otherSideCode, sideNameOf, sideOf, squareName } from './squares'

export interface KernelOptions {
  policy?: 'chinese' | 'computer'
  /** Judge the cycle that a move closes, or a position met three times. */
  trigger?: 'window' | 'threefold'
  /** Normalised cycle length from which moves are judged. */
  warnFromSpace?: number
  /** Repetition count at which a warning becomes a verdict. */
  executeCount?: number
  /** Normalised cycle length that a drawn repetition needs to end the game. */
  drawMinSpace?: number
  /** Checks in a row that lose the game, 0 for no limit. */
  perpetualCheckLimit?: number
  /** Plies without a capture that draw the game, 0 for no limit. */
  naturalLimitPlies?: number
  naturalLimitChecks?: 'skip' | 'cap10'
}

export type GameOutcome = Side | 'draw'

export interface PlyEntry {
  key: string
  /** 0, like the piece and the undo record, for the start position. */
  move: PackedMove
  undo: PackedUndo
  piece: number
  check: boolean
  /** How many repetitions its mover was told of, 0 for none. */
  told: number
  /** These two are worked out when they are asked for. */
  sha?: boolean
  newChase?: ChasedPiece[]
}

/** `norm` is the length `space` of the repeated stretch measured in cycles of four plies, `count` half of it. */
export interface Cycle {
  period: number
  start: number
  space: number
  norm: number
  count: number
  occurrences: number
}

export interface JudgedMove {
  ply: number
  side: Side
  uci: string
  action: MoveAction
  check: boolean
  /** Not asked for a check, nor under the computer policy. */
  sha: boolean | null
  newChase: { id: number; piece: string; sq: string; by: string }[]
}

export interface WindowVerdict {
  kind: 'warn' | 'over'
  /** How many repetitions count. */
  count: number
  message: string | null
  result: GameOutcome
  reason: string
  foulType: number
  fouler: Side | null
  cycle: Cycle
  window: JudgedMove[]
  sides: Record<Side, SideFoul>
}

export interface ThreefoldVerdict {
  kind: 'check' | 'chase' | 'repetition'
  violator: Side | 'both' | 'none'
  result: GameOutcome
  span: number
  folds: number
  checkInside: boolean
  chase: Record<Side, number[]>
}

export interface GameEnd {
  result: GameOutcome
  reason: string
  by: 'cycle' | 'naturalLimit' | 'checkLimit' | 'threefold'
}

export interface PushResult {
  ply: number
  side: Side
  uci: string
  check: boolean
  capture: boolean
  cycle: Cycle | null
  verdict: WindowVerdict | null
  threefold: ThreefoldVerdict | null
  end: GameEnd | null
}

const sides = ['red', 'black'] as const
const moveList = new Uint16Array(maxMoves)

function optionsOf(options: KernelOptions): Required<KernelOptions> {
  const chinese = options.policy !== 'computer'
  return {
    policy: 'chinese',
    trigger: 'window',
    warnFromSpace: 7,
    executeCount: 7,
    drawMinSpace: 14,
    perpetualCheckLimit: chinese ? 16 : 0,
    naturalLimitPlies: 120,
    naturalLimitChecks: chinese ? 'skip' : 'cap10',
    ...options,
  }
}

/** Judges repeated positions: perpetual check, mate threat and chase. `reset` comes before the first `push`. */
export class RepetitionKernel {
  readonly board = new JudgeBoard()
  readonly options: Required<KernelOptions>
  private history: PlyEntry[] = []
  /** The plies at which each position stood. */
  private readonly occ = new Map<string, number[]>()

  constructor(options: KernelOptions = {}) {
    this.options = optionsOf(options)
  }

  get ply(): number {
    return this.history.length - 1
  }

  reset(position: Position): void {
    this.board.setPosition(position)
    const key = this.board.key()
    this.history = [{ key, move: 0, undo: 0, piece: 0, check: false, told: 0 }]
    this.occ.clear()
    this.occ.set(key, [0])
  }

  push(move: PackedMove): PushResult {
    const { board, options } = this
    const piece = board.pieces[moveFrom(move)]
    if (piece === 0) throw new Error('no piece at ' + squareName(moveFrom(move)))
    const undo = board.make(move)
    const check = board.inCheck(otherSideCode(sideOf(piece)))
    const key = board.key()
    this.history.push({ key, move, undo, piece, check, told: 0 })
    const { ply } = this
    const plies = this.occ.get(key)
    if (plies) plies.push(ply)
    else this.occ.set(key, [ply])

    const pushed: PushResult = {
      ply,
      side: sideNameOf(sideOf(piece)),
      uci: packedMoveText(move),
      check,
      capture: capturedPiece(undo) !== 0,
      cycle: null,
      verdict: null,
      threefold: null,
      end: null,
    }
    if (options.trigger === 'threefold') {
      const threefold = this.evaluateThreefold(ply)
      const end: GameEnd | null = threefold && { result: threefold.result, reason: threefold.kind, by: 'threefold' }
      return { ...pushed, threefold, end }
    }
    const cycle = this.cycleInfo(ply)
    const verdict = cycle && this.evaluateWindow(ply, cycle)
    this.history[ply].told = verdict?.count ?? 0
    return { ...pushed, cycle, ...this.endOf(ply, verdict) }
  }

  private endOf(ply: number, verdict: WindowVerdict | null): Pick<PushResult, 'verdict' | 'end'> {
    const { perpetualCheckLimit } = this.options
    if (verdict?.kind === 'over') {
      const reason = verdict.reason + (verdict.result === 'draw' ? '判和' : '判负')
      return { verdict, end: { result: verdict.result, reason, by: 'cycle' } }
    }
    if (this.naturalLimitReached(ply)) {
      return { verdict: null, end: { result: 'draw', reason: '60回合自然限着', by: 'naturalLimit' } }
    }
    if (perpetualCheckLimit > 0 && this.consecutiveChecks(ply) >= perpetualCheckLimit) {
      const result = sideNameOf(otherSideCode(this.moverOf(ply)))
      return { verdict: null, end: { result, reason: '长将判负', by: 'checkLimit' } }
    }
    return { verdict, end: null }
  }

  undo(): void {
    if (this.ply < 1) return
    const { ply } = this
    const { key, move, undo } = this.history[ply]
    this.history.pop()
    this.board.unmake(move, undo)
    const plies = this.occ.get(key)
    plies?.pop()
    if (!plies?.length) this.occ.delete(key)
  }

  /** Asks something of the position right after an earlier ply. */
  private askAt<T>(ply: number, ask: () => T): T {
    const { board, history } = this
    for (let later = this.ply; later > ply; later--) board.unmake(history[later].move, history[later].undo)
    const answer = ask()
    for (let later = ply + 1; later <= this.ply; later++) board.make(history[later].move)
    return answer
  }

  moverOf(ply: number): number {
    return sideOf(this.history[ply].piece)
  }

  checkOf(ply: number): boolean {
    return this.history[ply].check
  }

  captureOf(ply: number): boolean {
    return capturedPiece(this.history[ply].undo) !== 0
  }

  /** The pieces that the mover chases after the ply and didn't chase before it. */
  newChaseOf(ply: number): ChasedPiece[] {
    const entry = this.history[ply]
    if (entry.newChase) return entry.newChase
    const side = this.moverOf(ply)
    const after = this.askAt(ply, () => findChasedPieces(this.board, side))
    const before = this.askAt(ply - 1, () => this.piecesAttackedBefore(ply))
    const fresh = [...after.values()].filter(({ id }) => !before.has(id))
    entry.newChase = fresh
    return fresh
  }

  /** A check doesn't hide what the checked side attacked already: who answers it begins no chase. */
  private piecesAttackedBefore(ply: number): Map<number, ChasedPiece> {
    const { generalSq } = this.board
    const side = this.moverOf(ply)
    const general = generalSq[side]
    if (this.checkOf(ply - 1)) generalSq[side] = -1
    const chased = findChasedPieces(this.board, side)
    generalSq[side] = general
    return chased
  }

  /** Whether the mover would mate at once if it could move again. */
  shaOf(ply: number): boolean {
    const entry = this.history[ply]
    entry.sha ??= this.askAt(ply, () => this.canMate(this.moverOf(ply)))
    return entry.sha
  }

  private canMate(side: number): boolean {
    const { board } = this
    const end = board.legalMoves(side, moveList)
    return moveList.subarray(0, end).some((move) => {
      const undo = board.make(move)
      const mated = !board.hasLegalMove(otherSideCode(side))
      board.unmake(move, undo)
      return mated
    })
  }

  actionOf(ply: number): MoveAction {
    if (this.checkOf(ply)) return 'jiang'
    if (this.shaOf(ply)) return 'sha'
    return this.newChaseOf(ply).length > 0 ? 'zhuo' : 'xian'
  }

  /**
   * The repetition that the ply closes. A round may pass its position more than once: the earlier occurrence counts from
   * which most rounds were played.
   */
  cycleInfo(ply: number): Cycle | null {
    const plies = this.occ.get(this.history[ply].key) ?? []
    const occurrences = plies.indexOf(ply) + 1
    let most: Cycle | null = null
    for (const from of plies.slice(0, Math.max(0, occurrences - 1)).reverse()) {
      // All that lies before the ply makes no more rounds than this.
      if (most && (4 * ply) / (ply - from) <= most.norm) break
      const cycle = this.cycleFrom(from, ply, occurrences)
      if (!most || cycle.norm > most.norm) most = cycle
    }
    const returns = this.offendingReturns(ply, plies)
    return returns && (!most || returns.norm > most.norm) ? returns : most
  }

  /**
   * Who offends with every move may change his rounds so that no three are alike. Then each time that the position stood
   * counts, as a quarter of a round.
   */
  private offendingReturns(ply: number, plies: readonly number[]): Cycle | null {
    if (plies.length < this.options.warnFromSpace) return null
    let first = ply + 2
    while (first > 2 && this.actionOf(first - 2) !== 'xian') first -= 2
    const times = plies.filter((at) => at >= first && at <= ply)
    const [start] = times
    if (start === undefined) return null
    const space = ply - start
    return { period: space, start, space, norm: times.length, count: Math.ceil(times.length / 2), occurrences: plies.length }
  }

  /** The longest stretch up to the ply in which every position recurs after as many plies as from the first ply to it. */
  private cycleFrom(from: number, ply: number, occurrences: number): Cycle {
    const { history } = this
    const period = ply - from
    let start = from
    while (start >= 1 && history[start - 1].key === history[start - 1 + period].key) start--
    const space = ply - start
    const norm = (4 * space) / period
    return { period, start, space, norm, count: Math.ceil(norm / 2), occurrences }
  }

  evaluateWindow(ply: number, cycle: Cycle): WindowVerdict | null {
    const { warnFromSpace, executeCount, drawMinSpace, policy } = this.options
    if (cycle.norm < warnFromSpace) return null
    const chinese = policy === 'chinese'
    const first = (chinese ? ply - cycle.period : Math.max(cycle.start, ply - 2 * cycle.period)) + 1
    const window = Array.from({ length: ply - first + 1 }, (_, index) => this.judgedMove(first + index, chinese))
    const fouls = chinese ? this.chineseFouls(window) : this.computerFouls(window)
    const outcome = outcomeOf(fouls)
    if (outcome.sides[sideNameOf(this.moverOf(ply))].type === 0) return null

    const isDraw = outcome.result === 'draw'
    // Nobody's game ends without the last warning, also where another cycle counts now than at his move before.
    const last = executeCount - 1
    const count = this.toldInRound(ply, cycle) < last ? Math.min(cycle.count, last) : cycle.count
    const over = count >= executeCount && (!isDraw || cycle.norm >= drawMinSpace)
    const message = `您已${outcome.reason}${count}次，第${executeCount}次将被判${isDraw ? '和' : '负'}`
    return { kind: over ? 'over' : 'warn', count, message: over ? null : message, ...outcome, cycle, window }
  }

  /** The highest number that the mover was told of since the round began. */
  private toldInRound(ply: number, { period }: Cycle): number {
    let told = 0
    for (let at = ply - 2; at > ply - period; at -= 2) told = Math.max(told, this.history[at].told)
    return told
  }

  private judgedMove(ply: number, chinese: boolean): JudgedMove {
    const { move, check } = this.history[ply]
    const newChase = this.newChaseOf(ply)
    const idleOrChase = newChase.length > 0 ? 'zhuo' : 'xian'
    return {
      ply,
      side: sideNameOf(this.moverOf(ply)),
      uci: packedMoveText(move),
      action: chinese ? this.actionOf(ply) : check ? 'jiang' : idleOrChase,
      check,
      sha: chinese && !check ? this.shaOf(ply) : null,
      newChase: newChase.map(({ id, piece, sq, attacker }) => (
        { id, piece: letterOfPiece(piece), sq: squareName(sq), by: squareName(attacker) })),
    }
  }

  private chineseFouls(window: JudgedMove[]): Record<Side, SideFoul> {
    return foulsOfSides(window, (moves) => sideFoulChinese(moves.map(({ action }) => action)))
  }

  private computerFouls(window: JudgedMove[]): Record<Side, SideFoul> {
    const quiet = !window.some(({ check }) => check)
    return foulsOfSides(window, (moves) => {
      const kinds = moves.map(({ action }) => action)
      if (moves.length > 0 && moves.every(({ check }) => check)) return foulOfType(2, 12, kinds)
      const chasedByAll = commonIds(moves.map(({ newChase }) => newChase))
      return quiet && chasedByAll.length > 0 ? foulOfType(4, 4, kinds) : noFoul(kinds)
    })
  }

  evaluateThreefold(ply: number): ThreefoldVerdict | null {
    const plies = this.occ.get(this.history[ply].key) ?? []
    const folds = plies.indexOf(ply) + 1
    if (folds < 3) return null
    const first = plies[folds - 3] + 1
    const span = ply - first + 1
    const pliesOf = (side: Side): number[] =>
      Array.from({ length: span }, (_, index) => first + index).filter((at) => sideNameOf(this.moverOf(at)) === side)
    const common = { span, folds, checkInside: false, chase: { red: [], black: [] } }

    const checkers = sides.filter((side) => pliesOf(side).every((at) => this.checkOf(at)))
    if (checkers.length > 0) return { kind: 'check', ...blame(checkers), ...common }
    if (sides.some((side) => pliesOf(side).some((at) => this.checkOf(at)))) {
      return { kind: 'repetition', ...blame([]), ...common, checkInside: true }
    }
    const chaseOf = (side: Side): number[] => commonIds(pliesOf(side).map((at) => this.newChaseOf(at)))
    const chase = { red: chaseOf('red'), black: chaseOf('black') }
    const chasers = sides.filter((side) => chase[side].length > 0)
    return { kind: chasers.length > 0 ? 'chase' : 'repetition', ...blame(chasers), ...common, chase }
  }

  naturalLimitReached(ply: number): boolean {
    const { naturalLimitPlies, naturalLimitChecks } = this.options
    if (naturalLimitPlies <= 0) return false
    const counted = naturalLimitChecks === 'skip' ? this.quietPlies(ply) : this.pliesWithFewChecks(ply)
    return counted >= naturalLimitPlies
  }

  /** Plies since the last capture; checks are passed over. */
  private quietPlies(ply: number): number {
    let count = 0
    for (let at = ply; at >= 1; at--) {
      if (this.checkOf(at)) continue
      if (this.captureOf(at)) break
      count++
    }
    return count
  }

  /** Plies since the last capture; at most ten checks of each side count. */
  private pliesWithFewChecks(ply: number): number {
    const checks = [0, 0]
    let count = 0
    for (let at = ply; at >= 1 && !this.captureOf(at); at--) {
      if (!this.checkOf(at) || ++checks[this.moverOf(at)] <= 10) count++
    }
    return count
  }

  /** How many of the mover's moves in a row, up to this one, gave check. */
  consecutiveChecks(ply: number): number {
    let count = 0
    for (let at = ply; at >= 1 && this.checkOf(at); at -= 2) count++
    return count
  }
}

function foulsOfSides(window: JudgedMove[], foulOf: (moves: JudgedMove[]) => SideFoul): Record<Side, SideFoul> {
  const movesOf = (side: Side): JudgedMove[] => window.filter((move) => move.side === side)
  return { red: foulOf(movesOf('red')), black: foulOf(movesOf('black')) }
}

/** The side with the heavier foul loses, and the other one's is forgotten. */
function outcomeOf({ red, black }: Record<Side, SideFoul>): Pick<WindowVerdict, 'result' | 'reason' | 'foulType' | 'fouler' | 'sides'> {
  if (red.fen > black.fen) {
    return { result: 'black', reason: red.reason, foulType: red.type, fouler: 'red', sides: { red, black: noFoul(black.kinds) } }
  }
  if (black.fen > red.fen) {
    return { result: 'red', reason: black.reason, foulType: black.type, fouler: 'black', sides: { red: noFoul(red.kinds), black } }
  }
  if (red.fen > 0) {
    return { result: 'draw', reason: `${red.reason}VS${black.reason}`, foulType: red.type, fouler: null, sides: { red, black } }
  }
  return {
    result: 'draw',
    reason: idleCycleFoul.reason,
    foulType: idleCycleFoul.type,
    fouler: null,
    sides: { red: { ...red, ...idleCycleFoul }, black: { ...black, ...idleCycleFoul } },
  }
}

function blame(violators: Side[]): Pick<ThreefoldVerdict, 'violator' | 'result'> {
  if (violators.length !== 1) return { violator: violators.length === 0 ? 'none' : 'both', result: 'draw' }
  return { violator: violators[0], result: violators[0] === 'red' ? 'black' : 'red' }
}

/** Identities of the pieces that stand in every one of the lists. */
function commonIds(lists: { id: number }[][]): number[] {
  const [first = [], ...others] = lists
  return first.map(({ id }) => id).filter((id) => others.every((list) => list.some((chased) => chased.id === id)))
}
