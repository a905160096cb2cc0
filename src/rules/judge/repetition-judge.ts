import { copyBoard, type Side } from '../board'
import { parseMoveCoords, toDigitMove } from '../move-text'
import { applyMoveToBoard } from '../play-move'
import { startPosition } from '../position'
import { idleCycleFoul, sideFoulChinese, type MoveAction } from './foul'
import { chaseFlag, checkFlag, legacyActionFlags, mateThreatFlag } from './legacy-action'
import { packMoveText } from './packed-move'
import { RepetitionKernel, type GameOutcome, type PushResult } from './repetition-kernel'

export type JudgeMode = 'shadow' | 'judge'

/** 1 red wins, 2 black wins, 3 draw. */
export type ResultCode = 1 | 2 | 3

const resultCodes: Record<GameOutcome, ResultCode> = { red: 1, black: 2, draw: 3 }

export type JudgeVerdict =
  | { kind: 'none' }
  /** `message` is there when the user is the one to warn, `changeMove` is the move that would repeat the cycle. */
  | { kind: 'warn'; reason: string; result: ResultCode; message?: string; changeMove: string }
  | { kind: 'over'; result: ResultCode; reason: string }

/** How the kernel that runs beside the legacy judge compares with it. */
export interface ShadowState {
  mode: JudgeMode
  ply: number
  last: 'NONE' | 'AGREE' | 'TIMING' | 'DIFF'
  kernelEnd: { ply: number; reason: string; result: ResultCode } | null
  mismatches: number
  timing: number
  active: boolean
}

const executeCount = 7

function freshShadow(mode: JudgeMode): ShadowState {
  return { mode, ply: 0, last: 'NONE', kernelEnd: null, mismatches: 0, timing: 0, active: true }
}

/**
 * Judges a game's repetitions after every move. The legacy judge compares move texts, the kernel positions; the
 * kernel's verdict counts only in mode "judge".
 */
export class RepetitionJudge {
  readonly mode: JudgeMode
  private start = startPosition
  private readonly cache = new Map<number, number>()
  private readonly kernel = new RepetitionKernel({ policy: 'chinese', naturalLimitPlies: 0, perpetualCheckLimit: 0 })
  private shadow: ShadowState
  private readonly traceFoul: (text: string) => void

  constructor(mode: JudgeMode = 'shadow', traceFoul: (text: string) => void = () => {}) {
    this.mode = mode
    this.traceFoul = traceFoul
    this.shadow = freshShadow(mode)
    this.reset()
  }

  reset(start = startPosition): void {
    this.start = start
    this.cache.clear()
    this.shadow = freshShadow(this.mode)
    this.guardKernel('reset ', () => this.kernel.reset(start))
  }

  /** To be called when the moves from this ply index on are taken back or replaced. */
  invalidateFrom(index: number): void {
    for (const ply of this.cache.keys()) {
      if (ply >= index) this.cache.delete(ply)
    }
    this.guardKernel('undo ', () => this.takeKernelBack(index))
  }

  private takeKernelBack(ply: number): void {
    while (this.kernel.ply > Math.max(ply, 0)) this.kernel.undo()
    this.shadow.ply = this.kernel.ply
  }

  /** A failure of the kernel switches it off until the next reset; the legacy judge goes on alone. */
  private guardKernel<T>(doing: string, run: () => T): T | null {
    if (!this.shadow.active) return null
    try {
      return run()
    } catch (error) {
      this.shadow.active = false
      this.traceFoul(`shadow disabled: ${doing}${error instanceof Error ? error.message : String(error)}`)
      return null
    }
  }

  shadowState(): ShadowState {
    return { ...this.shadow }
  }

  /** `moves` is the whole game. */
  judge(moves: readonly string[], justMoved: Side, userSide: Side): JudgeVerdict {
    const legacy = this.judgeLegacy(moves, justMoved, userSide)
    const kernel = this.judgeKernel(moves, justMoved, userSide)
    this.compare(moves.length, legacy, kernel)
    return this.mode === 'judge' && kernel ? kernel : legacy
  }

  judgeLegacy(moves: readonly string[], justMoved: Side, userSide: Side): JudgeVerdict {
    const begin = findRepeatStart(moves)
    const space = moves.length - begin
    if (space < 7) return { kind: 'none' }

    const actions = [0, 1, 2, 3].map((offset) => actionOfFlags(this.actionAt(moves, begin + offset)))
    const first = sideFoulChinese([actions[0], actions[2]])
    const second = sideFoulChinese([actions[1], actions[3]])
    const isDraw = first.fen === second.fen
    const offender = first.fen > second.fen ? first : second
    const drawReason = first.fen === 0 ? idleCycleFoul.reason : `${first.reason}VS${second.reason}`
    const reason = isDraw ? drawReason : offender.reason
    const code = isDraw ? 3 : offender === first ? 2 : 1
    const figures = `len=${moves.length} begin=${begin} space=${space}`

    const mover = (space - 1) % 2 === 0 ? first : second
    if (!isDraw && mover !== offender) {
      this.traceFoul(`judge none(fouler-other) ${figures} vr=${code} reason=${reason}`)
      return { kind: 'none' }
    }
    const count = Math.ceil(space / 2)
    const userFouled = justMoved === userSide
    this.traceFoul(`judge ${figures} count=${count} vr=${code} reason=${reason} justMoved=${justMoved} userFouled=${userFouled}`)

    const result = isDraw ? resultCodes.draw : justMoved === 'red' ? resultCodes.black : resultCodes.red
    const ending = isDraw ? '判和' : '判负'
    if (count >= executeCount && (!isDraw || space >= 14)) {
      this.traceFoul(`judge → OVER ${ending}${isDraw ? '' : ` result=${result}`}`)
      return { kind: 'over', result, reason: reason + ending }
    }
    const message = `您已${reason}${count}次，第${executeCount}次将被${ending}`
    return { kind: 'warn', reason, result, ...(userFouled && { message }), changeMove: this.changeMove(moves, isDraw) }
  }

  private changeMove(moves: readonly string[], isDraw: boolean): string {
    const step = this.banStep4(moves)
    return step && !isDraw ? `${step}|1` : step
  }

  /** The previous move of the side that just moved, which it would play next to go on repeating. */
  banStep4(moves: readonly string[]): string {
    return moves.length < 3 ? '' : toDigitMove(moves[moves.length - 3])
  }

  /** The legacy action flags of the move with this index. */
  actionAt(moves: readonly string[], index: number): number {
    const known = this.cache.get(index)
    if (known !== undefined) return known
    const board = copyBoard(this.start.board)
    for (const move of moves.slice(0, index)) applyMoveToBoard(board, move)
    const target = parseMoveCoords(moves[index])?.to
    const captured = !!target && board[target.y][target.x] !== ''
    const points = applyMoveToBoard(board, moves[index])
    const flags = points ? legacyActionFlags(board, points, captured) : 0
    this.cache.set(index, flags)
    return flags
  }

  /** Null when the kernel is off. */
  judgeKernel(moves: readonly string[], justMoved: Side, userSide: Side): JudgeVerdict | null {
    return this.guardKernel('', () => {
      const pushed = this.catchUp(moves)
      if (!pushed) return { kind: 'none' }
      const { end, verdict, ply } = pushed
      if (end) this.shadow.kernelEnd ??= { ply, reason: end.reason, result: resultCodes[end.result] }
      if (end?.by === 'cycle') return { kind: 'over', result: resultCodes[end.result], reason: end.reason }
      if (verdict?.kind !== 'warn') return { kind: 'none' }
      const { reason, result, message } = verdict
      return {
        kind: 'warn',
        reason,
        result: resultCodes[result],
        ...(message && justMoved === userSide && { message }),
        changeMove: this.changeMove(moves, result === 'draw'),
      }
    })
  }

  /** Plays the moves that the kernel hasn't seen, and answers what it said to the last one. */
  private catchUp(moves: readonly string[]): PushResult | null {
    this.takeKernelBack(moves.length)
    let pushed: PushResult | null = null
    for (const move of moves.slice(this.kernel.ply)) pushed = this.kernel.push(packMoveText(move))
    this.shadow.ply = this.kernel.ply
    return pushed
  }

  compare(ply: number, legacy: JudgeVerdict, kernel: JudgeVerdict | null): void {
    const shadow = this.shadow
    if (!shadow.active || !kernel) return
    const expected = signatureOf(legacy)
    const found = signatureOf(kernel)
    if (expected === found) {
      shadow.last = expected ? 'AGREE' : 'NONE'
      if (legacy.kind === 'over') this.traceFoul(`shadow ply=${ply} AGREE ${expected}`)
    } else if ((legacy.kind === 'warn' && !found) || (kernel.kind === 'warn' && !expected)) {
      shadow.timing += 1
      shadow.last = 'TIMING'
    } else {
      shadow.mismatches += 1
      shadow.last = 'DIFF'
      this.traceFoul(`shadow ply=${ply} DIFF mode=${this.mode} legacy=${expected || 'none'} kernel=${found || 'none'}`)
    }
  }
}

/**
 * The first index from which every move equals the one four plies later, provided that the last eight moves are
 * two equal groups of four; else the last index.
 */
function findRepeatStart(moves: readonly string[]): number {
  const recurs = (index: number): boolean => index >= 0 && moves[index] === moves[index + 4]
  let begin = moves.length - 4
  while (recurs(begin - 1)) begin--
  return moves.length - begin >= 8 ? begin : moves.length - 1
}

function actionOfFlags(flags: number): MoveAction {
  if (flags & checkFlag) return 'jiang'
  if (flags & mateThreatFlag) return 'sha'
  return flags & chaseFlag ? 'zhuo' : 'xian'
}

function signatureOf(verdict: JudgeVerdict): string {
  return verdict.kind === 'none' ? '' : `${verdict.kind}:${verdict.reason}/${verdict.result}`
}
