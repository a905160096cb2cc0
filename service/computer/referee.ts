import type {
  RefereeAction, RefereeBlock, RefereeEnded, RefereeGame, RefereeOver, RefereeResync, RefereeStart, RefereeWarning,
} from '@/core/protocol/engine'
import { sideAfter, type Side } from '@/rules/board'
import { naturalLimitPlies } from '@/rules/natural-limit'
import { toStep4List } from '@/rules/game-line'
import { parsePosition, startFen } from '@/rules/position'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import { efforts, scoreOf, type Evaluations } from '../engine/evaluations'
import { GameJudge, type GameEnd } from '../engine/game-judge'
import { isSameLine, positionInGame } from '../engine/game-moves'
import { levelRows } from '../engine/levels'
import type { Records } from '../records/records'

/** A game against the computer that the service follows. */
export interface RefereedGame {
  gid: string
  uid: number
  at: number
  /** 1 as long as it may count in its level's ranking. */
  counts: 0 | 1
  /** Index of the level. */
  level: number
  computer: Side
  /** Board part and side letter. */
  fen: string
  /** In coordinates. */
  moves: string[]
  /** As red sees it, with the computer's last move. */
  score: number
  over?: RefereeOver
  /** The record of an end that only the app has seen. */
  claimed?: number
}

/** A finished game as the app tells it. */
export interface SettledGame {
  fen: string
  moves: readonly string[]
  result: number
  reason: string
}

export const thresholds = { draw_step: 1, draw_min_plies: 60, draw_ai_score: -50 } as const

const keptDays = 90
const keptGames = 500
/** Others judge anew when their game goes on. */
const mostJudges = 200

/** Judges the games against the computer by the rules that the app has, and keeps what came of them. */
export class Referee {
  private readonly core: Core
  private readonly records: Records
  private readonly evaluations: Evaluations
  private readonly games: Table<RefereedGame>
  /** Of the games that were played last, the newest at the end. */
  private readonly judges = new Map<string, GameJudge>()

  constructor(core: Core, { records, evaluations }: { records: Records; evaluations: Evaluations }) {
    this.core = core
    this.records = records
    this.evaluations = evaluations
    this.games = core.store.table('mm_game')
  }

  start(uid: number, { level, computer, fen }: Pick<RefereeStart, 'level' | 'computer' | 'fen'>): RefereeGame {
    const { clock, random, store } = this.core
    const at = seconds(clock)
    const gid = Buffer.from(random(16)).toString('hex')
    store.write('delete from mm_game where uid = ? and at < ?', uid, at - keptDays * 86_400)
    this.games.put({ gid, uid, at, counts: fen === startFen ? 1 : 0, level, computer, fen, moves: [], score: 0 })
    const old = 'select gid from mm_game where uid = ? order by at desc, rowid desc limit -1 offset ?'
    store.write(`delete from mm_game where gid in (${old})`, uid, keptGames)
    return { gid, enforce: true, rules: { ...thresholds, natural_limit_plies: naturalLimitPlies } }
  }

  /** Only its player has a game. */
  find(uid: number, gid: string): RefereedGame | undefined {
    return this.games.get({ gid, uid })
  }

  /** Takes over what the app has played or taken back, and judges the user's move. */
  follow(game: RefereedGame, moves: readonly string[]): { game: RefereedGame; block: RefereeBlock } {
    const followed = this.adopt(game, moves)
    const { end, warning } = moves.length > 0 ? this.judgeOf(followed).judge(moves) : {}
    if (end) {
      const finished = this.finish(followed, end)
      return { game: finished, block: stateOf(finished) }
    }
    return { game: followed, block: stillPlayed(moves.length, warning) }
  }

  /** For an app that asks about the same move again: it may have missed the warning. */
  repeat(game: RefereedGame, moves: readonly string[]): RefereeBlock {
    return stillPlayed(moves.length, this.judgeOf(game).judge(moves).warning)
  }

  /** Adds the computer's move to the game that was asked about; null when the game has gone another way since. */
  reply(asked: RefereedGame, move: string, score: number): RefereedGame | null {
    const game = this.find(asked.uid, asked.gid)
    if (!game || game.over || !isSameLine(game.moves, asked.moves)) return null
    const played = { ...game, moves: [...game.moves, move], score }
    const { end } = this.judgeOf(played).judge(played.moves)
    if (end) return this.finish(played, end)
    this.games.put(played)
    return played
  }

  /** The level's own play is broken off: the game goes on, but doesn't count. */
  discount(game: RefereedGame): RefereedGame {
    const discounted: RefereedGame = { ...game, counts: 0 }
    this.games.put(discounted)
    return discounted
  }

  async end(game: RefereedGame, action: RefereeAction, moves: readonly string[] | null): Promise<RefereeEnded> {
    if (game.over) return accepted(game.over)
    if (!moves && action !== 'leave') return { accepted: false, message: '棋局已与服务器同步', ...resync(game) }
    const current = moves ? this.follow(game, moves).game : game
    // Who has mated may leave at once.
    if (current.over) return accepted(current.over)
    const loss = lossOfUser(current)
    if (action === 'leave') return accepted(this.close(current, { result: loss, reason: '我方强退' }))
    if (action === 'resign') {
      if (current.moves.length < thresholds.draw_step) return refused('初始步数太少，拒绝认输')
      return accepted(this.close(current, { result: loss, reason: '我方认输' }))
    }
    if (current.moves.length < thresholds.draw_min_plies) return refused(`${thresholds.draw_min_plies / 2}回合内不能提和`)
    if ((await this.computersScore(current)) >= thresholds.draw_ai_score) return refused('对方拒绝议和')
    const latest = this.find(game.uid, game.gid)
    if (latest?.over) return accepted(latest.over)
    return accepted(this.close(current, { result: 3, reason: '我方求和' }))
  }

  /**
   * Takes over an end that the app had to find alone, and answers the game's record, the same however often it is told. An
   * end that neither the moves nor the user's own loss prove is only recorded, by `add`.
   */
  settle(uid: number, gid: string, { fen, moves, result, reason }: SettledGame, add: () => number): number {
    const game = this.find(uid, gid)
    if (game?.fen !== fen) return add()
    const current = game.over ? game : this.follow(game, moves).game
    const loss = lossOfUser(current)
    if (!current.over && result === loss) return this.close(current, { result: loss, reason }).chessid
    const known = current.over?.chessid || current.claimed
    if (known) return known
    const claimed = add()
    this.games.put({ ...current, claimed })
    return claimed
  }

  /** Gives the result of a game out once, for the ranking. */
  takeResult(uid: number, gid: string): { level: number; outcome: 'win' | 'lose' | 'draw' } | null {
    const game = this.find(uid, gid)
    if (!game?.over || !game.counts) return null
    this.discount(game)
    const winner = { 1: 'red', 2: 'black', 3: null }[game.over.result]
    return { level: game.level, outcome: winner === null ? 'draw' : winner === game.computer ? 'lose' : 'win' }
  }

  /** A game counts only while the moves of the computer's side are the computer's. */
  private adopt(game: RefereedGame, moves: readonly string[]): RefereedGame {
    const first = parsePosition(game.fen).side
    const isForeign = moves.some((move, ply) => move !== game.moves[ply] && sideAfter(first, ply) === game.computer)
    const adopted: RefereedGame = { ...game, moves: [...moves], counts: isForeign ? 0 : game.counts }
    this.games.put(adopted)
    return adopted
  }

  judgeOf({ gid, fen }: RefereedGame): GameJudge {
    const judge = this.judges.get(gid) ?? new GameJudge(parsePosition(fen))
    this.judges.delete(gid)
    this.judges.set(gid, judge)
    for (const oldest of [...this.judges.keys()].slice(0, -mostJudges)) this.judges.delete(oldest)
    return judge
  }

  private close(game: RefereedGame, end: GameEnd): RefereeOver {
    return this.finish(game, end).over
  }

  private finish(game: RefereedGame, end: GameEnd): RefereedGame & { over: RefereeOver } {
    return this.core.store.transaction(() => {
      const chessid = game.moves.length > 0 ? this.records.addComputerGame({ ...game, ...end, levelName: levelRows[game.level]?.name ?? '' }) : 0
      const finished = { ...game, over: { ...end, chessid, flags: [] } }
      this.games.put(finished)
      return finished
    })
  }

  private async computersScore({ uid, fen, moves, computer }: RefereedGame): Promise<number> {
    const position = positionInGame(parsePosition(fen), moves)
    const evaluation = await this.evaluations.find(position, efforts.look, { owner: uid })
    const score = evaluation ? scoreOf(evaluation) : 0
    return position.side === computer ? score : -score
  }
}

/** What the service says to the game; `asked` is the ply that was asked about. */
export function stateOf({ over, moves }: RefereedGame, asked = moves.length): RefereeBlock {
  return over ? { state: 'over', idx: asked, over } : stillPlayed(asked)
}

function stillPlayed(idx: number, warning?: RefereeWarning): RefereeBlock {
  return { state: 'play', idx, ...(warning && { warn: warning }) }
}

function lossOfUser({ computer }: RefereedGame): GameEnd['result'] {
  return computer === 'red' ? 1 : 2
}

/** Whether the computer has moved already where the app still waits for it. */
export function isAnswered(game: RefereedGame, moves: readonly string[]): boolean {
  return sideAfter(parsePosition(game.fen).side, moves.length) === game.computer && game.moves.length === moves.length + 1 && isSameLine(game.moves.slice(0, -1), moves)
}

export function resync({ fen, moves }: RefereedGame): RefereeResync {
  return { fen, mmMoves: toStep4List(moves), sideToMove: sideAfter(parsePosition(fen).side, moves.length), why: 'resync' }
}

function accepted(over: RefereeOver): RefereeEnded {
  return { accepted: true, message: '', why: '', over }
}

function refused(message: string): RefereeEnded {
  return { accepted: false, message, why: 'refused' }
}
