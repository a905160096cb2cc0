import { copyBoard, type Side } from '../board'
import { parseMoveCoords, toDigitMove } from '../move-text'
import { applyMoveToBoard } from '../play-move'
import { startPosition } from '../position'
import { idleCycleFoul, sideFoulChinese, type MoveAction } from './foul'
import { chaseFlag, checkFlag, legacyActionFlags, mateThreatFlag } from './legacy-action'
import { packMoveText } from './packed-move'
import { RepetitionKernel, type GameOutcome, type PushResult } from './repetition-kernel'

/** 1 red wins, 2 black wins, 3 draw. */
export type ResultCode = 1 | 2 | 3

const resultCodes: Record<GameOutcome, ResultCode> = { red: 1, black: 2, draw: 3 }

export type JudgeVerdict =
  | { kind: 'none' }
  /** `message` is there when the user is the one to warn, `changeMove` is the move that would repeat the cycle. */
  | { kind: 'warn'; reason: string; result: ResultCode; message?: string; changeMove: string }
  | { kind: 'over'; result: ResultCode; reason: string }

const executeCount = 7

/**
 * Judges a game's repetitions after every move. The kernel compares positions; where it can't read a game the legacy
 * judge, which compares the texts of moves, takes over.
 */
export class RepetitionJudge {
  private start = startPosition
  private readonly kernel = new RepetitionKernel({ policy: 'chinese', naturalLimitPlies: 0, perpetualCheckLimit: 0 })
  private kernelWorks = true
  /** What the kernel has played. */
  private played: string[] = []
  private readonly traceFoul: (text: string) => void

  constructor(traceFoul: (text: string) => void = () => {}, start = startPosition) {
    this.traceFoul = traceFoul
    this.reset(start)
  }

  reset(start = startPosition): void {
    this.start = start
    this.played = []
    this.kernelWorks = true
    this.guardKernel('reset ', () => this.kernel.reset(start))
  }

  /** A failure of the kernel switches it off until the next reset. */
  private guardKernel<T>(doing: string, run: () => T): T | null {
    if (!this.kernelWorks) return null
    try {
      return run()
    } catch (error) {
      this.kernelWorks = false
      this.traceFoul(`kernel disabled: ${doing}${error instanceof Error ? error.message : String(error)}`)
      return null
    }
  }

  /** `moves` is the whole game; it may differ from the one judged before. */
  judge(moves: readonly string[], justMoved: Side, userSide: Side): JudgeVerdict {
    return this.judgeKernel(moves, justMoved, userSide) ?? this.judgeLegacy(moves, justMoved, userSide)
  }

  /** What the last move of the line that was judged last does; null when the kernel is off. */
  lastMove(): { isCheck: boolean; isCapture: boolean } | null {
    const { kernel } = this
    return this.kernelWorks && kernel.ply > 0 ? { isCheck: kernel.checkOf(kernel.ply), isCapture: kernel.captureOf(kernel.ply) } : null
  }

  /** Null when the kernel is off. */
  judgeKernel(moves: readonly string[], justMoved: Side, userSide: Side): JudgeVerdict | null {
    return this.guardKernel('', () => {
      const pushed = this.catchUp(moves)
      if (!pushed?.verdict) return { kind: 'none' }
      const { ply, end, verdict } = pushed
      const { reason, count, cycle, message } = verdict
      const result = resultCodes[verdict.result]
      this.traceFoul(`judge ply=${ply} period=${cycle.period} space=${cycle.space} count=${count} vr=${result} reason=${end?.reason ?? reason}`)
      if (end) return { kind: 'over', result, reason: end.reason }
      const changeMove = changeMoveOf(moves, result === resultCodes.draw, cycle.period)
      return { kind: 'warn', reason, result, ...(message && justMoved === userSide && { message }), changeMove }
    })
  }

  /** Plays what the kernel doesn't know of the line, and answers what it says to the last move. */
  private catchUp(moves: readonly string[]): PushResult | null {
    const { kernel, played } = this
    const last = moves.length - 1
    let known = 0
    while (known < last && played[known] === moves[known]) known++
    while (kernel.ply > known) kernel.undo()
    played.length = known
    let pushed: PushResult | null = null
    for (const move of moves.slice(known)) {
      pushed = kernel.push(packMoveText(move))
      played.push(move)
    }
    return pushed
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
    return { kind: 'warn', reason, result, ...(userFouled && { message }), changeMove: changeMoveOf(moves, isDraw) }
  }

  /** The legacy action flags of the move with this index. */
  private actionAt(moves: readonly string[], index: number): number {
    const board = copyBoard(this.start.board)
    for (const move of moves.slice(0, index)) applyMoveToBoard(board, move)
    const target = parseMoveCoords(moves[index])?.to
    const captured = !!target && board[target.y][target.x] !== ''
    const points = applyMoveToBoard(board, moves[index])
    return points ? legacyActionFlags(board, points, captured) : 0
  }
}

/** The move that the side that just moved would play next to go on repeating: the one a period before it. */
function changeMoveOf(moves: readonly string[], isDraw: boolean, period = 4): string {
  const move = toDigitMove(moves[moves.length + 1 - period])
  return move && !isDraw ? `${move}|1` : move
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
