/*
 * Condenses engine scores of whole games into a row of marks for each player, side and game, and a
 * row for each mistake worth showing, then reads both back as statistics and pages of positions.
 * Fresh looks come in through judge, scores that were kept with the records through judgeScored;
 * both build a report and hand it to add, the one place that writes. The reading methods judge
 * nothing themselves, so games that wait for judgeScored are missing from their answers until it
 * has run.
 */
import type { GuideStatistics, MistakeKind, MistakePosition } from '@/core/protocol/trees'
import { openingPlies } from '@/rules/analysis/review-report'
import type { Side as Colour } from '@/rules/board'
import { endingCatalogGroups } from '@/rules/endings/catalog'
import { normalizeIccsMove } from '@/rules/move-text'
import { formatPosition, parsePosition, positionAfter } from '@/rules/position'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import type { Page } from '../core/store'
import type { Look } from '../engine/evaluations'
import type { ChessRecord } from '../records/chess-record'
import type { Records } from '../records/records'
import { addUp, countGames, userPlayer, type GameTrees, type Side } from '../trees/game-trees'
import { wdlOf } from '../trees/opening-categories'
import { endingKind } from './ending-kind'
import { mateScore, reportGame } from './game-report'

interface Parts {
  accounts: Accounts
  records: Records
  trees: GameTrees
}

/** So many tell how a player of the library plays. */
const scoredGames = 40

const colours: Readonly<Record<Side, Colour>> = { 1: 'red', 2: 'black' }

/** What an engine has found out about people's games, put together for each of them when it comes. */
export class Judgements {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Takes a look at each position of the game; for the people who played it. */
  judge(record: ChessRecord, looks: readonly Look[]): void {
    const report = reportOf(record, looks)
    // One report serves both sides. A side without a uid, or played by a bot, gets no rows.
    for (const [uid, side] of [[record.red_uid, 1], [record.black_uid, 2]] as const) {
      if (uid && this.parts.accounts.get(uid).bot === 0) this.add(userPlayer(uid), side, record, report)
    }
  }

  private add(player: string, side: Side, { id: chess = 0 }: ChessRecord, { report, mistakes, positions }: ReturnType<typeof reportOf>): void {
    const colour = colours[side]
    const { kaiju = null, zhongju, canju, losekill, haszhongju, hascanju } = report[colour]
    const { store } = this.core
    // The mistakes are plainly inserted below, so those of an earlier judging must go first, or
    // they would count twice. A game is judged again when a review of it comes in after it was
    // complete.
    store.write('delete from mistake where player = ?1 and chess = ?2', player, chess)
    // A middle game or ending that the game never reached is stored as null, not as a mark: avg
    // and count in the statistics then pass over it.
    store.write(
      'insert or replace into judged_game (player, side, chess, opening, middle, ending, mates) values (?, ?, ?, ?, ?, ?, ?)',
      player, side, chess, kaiju, haszhongju ? zhongju : null, hascanju ? canju : null, mateScore(losekill),
    )
    for (const { id: ply, type } of mistakes) {
      // Odd types are red's mistakes, even ones black's.
      if ((type % 2 === 1) !== (side === 1)) continue
      // With canIndex 60 the mistakes from ply 59 on belong to the ending; 0 means that there was
      // none.
      const isEnding = report.canIndex > 0 && ply + 1 >= report.canIndex
      // Types 1 and 2 come before any phase. A mistake within the opening gets null and is not
      // stored, unless the opening has no mark: then it counts for the middle game.
      const kind = type <= 2 ? 'j_s' : isEnding ? 'c' : kaiju === null || ply >= openingPlies ? 'm' : null
      const ending = kind === 'c' ? endingKind(positions[ply]!.board, colour) : ''
      if (kind) store.write('insert into mistake (player, kind, ending, chess, ply) values (?, ?, ?, ?, ?)', player, kind, ending, chess, ply)
    }
  }

  /** Of the games that were kept with all their scores the last ones are judged when somebody first asks about their player. */
  judgeScored(player: string): void {
    // The limit applies before the judged games are dropped. If 38 of the last 40 are judged, two
    // are left to do, and no older game moves up.
    const missing = this.core.store.rows(
      `select side, chess from (select * from tree_game where owner = ? and scored = 1 order by chess desc limit ?) as game
       where not exists (select 1 from judged_game where player = game.owner and side = game.side and chess = game.chess)`,
      player, scoredGames,
    )
    for (const { side, chess } of missing) {
      const record = this.parts.records.get(Number(chess))
      if (!record) continue
      const best = record.best?.match(/.{4}/g) ?? []
      // A missing score stays in the list as null, so that the looks after it keep their ply.
      const looks = (record.scores ?? []).map((score, ply) => (score === null ? null : { score, best: best[ply] ?? '' }))
      this.add(player, side === 1 ? 1 : 2, record, reportOf(record, looks))
    }
  }

  statistics(player: string, engine: number): GuideStatistics {
    const { store } = this.core
    const judged = store.rows('select side, avg(opening) as opening from judged_game where player = ? group by side', player)
    // Unlike the opening marks, which are averaged by side, these are taken over both colours
    // together.
    const all = store.row(
      'select avg(middle) as middle, count(middle) as middles, avg(ending) as ending, count(ending) as endings, avg(mates) as mates from judged_game where player = ?', player,
    ) ?? {}
    const mistakes = store.rows('select kind, ending, count(*) as times from mistake where player = ? group by kind, ending', player)
    // Mistakes of kind c are spread over several rows, one for each ending, so they have to be
    // summed.
    const countOf = (kind: MistakeKind): number => mistakes.reduce((sum, row) => sum + (row.kind === kind ? Number(row.times) : 0), 0)
    const sideOf = (side: Side): GuideStatistics['r'] => {
      const outcomes = addUp(this.parts.trees.openings({ player, side }).values())
      const n = wdlOf(outcomes, side === 1 ? 'r' : 'b')
      // The outcomes come from the trees and so include games that were never judged. Three wins
      // in four games give 75; without games the divisor 1 makes it 0.
      return { f: mean(judged.find((row) => row.side === side)?.opening), w_r: Math.round((100 * n.w) / (countGames(outcomes) || 1)), n }
    }
    return {
      r: sideOf(1), b: sideOf(2),
      m: { f: mean(all.middle), s_j: perGame(countOf('m'), all.middles), s_z: countOf('m') },
      c: {
        f: mean(all.ending), s_j: perGame(countOf('c'), all.endings),
        l: endingCatalogGroups.flatMap(({ id: type, name }) => {
          // Only kind c is stored with a group of endings, so at most one row fits.
          const z = Number(mistakes.find((row) => row.ending === type)?.times ?? 0)
          return z > 0 ? { name, z, type } : []
        }),
      },
      j_s: { z: mean(all.mates), l_z: countOf('j_s') },
      eng: { z: engine },
    }
  }

  /** The newest games first. */
  mistakes(player: string, kind: MistakeKind, ending: string, { limit, offset }: Page): MistakePosition[] {
    const rows = this.core.store.rows(
      `select chess, ply from mistake where player = ?1 and kind = ?2 and (?3 = '' or ending = ?3) order by chess desc, ply limit ?4 offset ?5`,
      player, kind, ending, limit, offset,
    )
    // A mistake whose record is not found is left out, so a page can be shorter than its limit.
    return rows.flatMap(({ chess, ply }) => {
      const record = this.parts.records.get(Number(chess))
      return record ? mistakeRow(record, Number(ply)) : []
    })
  }

  /** Of so many last games of his: how many there are, and how many have been judged. */
  progress(player: string, games: number): { total: number; success: number } {
    // The left join keeps unjudged games with a null, which the second count skips: 12 games with
    // 9 judged give 12 and 9.
    const row = this.core.store.row(
      `select count(*) as total, count(judged_game.chess) as judged from (select owner, side, chess from tree_game where owner = ? order by chess desc limit ?) as game
       left join judged_game on player = game.owner and judged_game.side = game.side and judged_game.chess = game.chess`,
      player, games,
    )
    return { total: Number(row?.total), success: Number(row?.judged) }
  }
}

function reportOf({ fen, line }: ChessRecord, looks: readonly (Look | null)[]): ReturnType<typeof reportGame> {
  return reportGame({ start: parsePosition(fen), moves: line.match(/.{4}/g) ?? [], looks })
}

function mistakeRow({ fen: start, line, result, redname, blackname, at }: ChessRecord, ply: number): MistakePosition {
  const moves = (line.match(/.{4}/g) ?? []).map(normalizeIccsMove)
  // The position before the mistake: for ply 2 two moves are played, and step is the third, digits
  // 8 to 11 of the line. The side to move there is the one that erred.
  const position = moves.slice(0, ply).reduce(positionAfter, parsePosition(start))
  return { fen: formatPosition(position), role: position.side === 'red' ? 'r' : 'b', step: line.slice(4 * ply, 4 * ply + 4), result, redname, blackname, addtime: at }
}

/** -1 for that of no games. */
function mean(value: unknown): number {
  return Math.round(Number(value ?? -1))
}

/**
 * To one decimal: 7 mistakes in 4 games are 70 / 4 = 17.5, rounded to 18, so 1.8. Without games it
 * is -1, as with mean.
 */
function perGame(count: number, games: unknown): number {
  return Number(games) > 0 ? Math.round((10 * count) / Number(games)) / 10 : -1
}
