/*
 * Turns a finished game into its lasting effects and into the push that reports them. settle
 * describes both players first, then either counts the game or, when a side has not moved, only
 * reports where the scores stand. A counted game is recorded before its scores change, and the
 * chessid of that record goes into the push and to the coins; the room type then decides which
 * scores, tasks and levels follow. The class keeps no mark of games already counted, so a caller
 * must settle each game once.
 */
import { desertionCredit, type Grade } from '@/core/protocol/game-rules'
import { originOfRoom } from '@/core/protocol/records'
import type { BySide, CopperGain, GameEndPush, Pair, RoomType, ScoreStanding, Upgrade } from '@/core/protocol/room'
import type { Account } from '../accounts/account'
import type { Accounts } from '../accounts/accounts'
import { gradeOf, integralGrades, strengthGrades } from '../common/grades'
import { minuteText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Purse } from '../purse/purse'
import { ratingChange } from '../ratings/elo'
import type { RatingLine, Ratings } from '../ratings/ratings'
import type { Outcome } from '../ratings/scope'
import type { Collections } from '../records/collections'
import type { Records } from '../records/records'
import type { GameReviews } from '../tutor/game-reviews'
import type { Copper } from '../wallet/copper'
import type { CopperTasks } from '../wallet/copper-tasks'
import type { Chair } from './chair'
import { turnOf, type Game } from './game'
import { reviewGame, type GameReview } from './game-review'
import type { Room } from './room'
import type { Stages } from './stages'

interface Parts {
  accounts: Accounts
  collections: Collections
  copper: Copper
  copperTasks: CopperTasks
  gameReviews: GameReviews
  purse: Purse
  ratings: Ratings
  records: Records
  stages: Stages
}

export interface GameOver {
  /** 1 red has won, 2 black, 3 nobody. */
  result: 1 | 2 | 3
  reason: string
  /** Whose time ran out. */
  flagged?: Chair
  /** Who walked out, or never came back. */
  deserter?: Chair
}

/** One of the two, and what the game was for him. */
interface Player {
  chair: Chair
  account: Account
  outcome: Outcome
  /** Of his moves. */
  made: number
}

type EndData = GameEndPush['plenk_game_end_data']

const grades: Record<RatingLine, readonly Grade[]> = { strength: strengthGrades, integral: integralGrades }
/**
 * Room types left out here have no scores of their own: countNothing then sends no standings.
 */
const ratingLines: Partial<Record<RoomType, RatingLine>> = { QLCP: 'strength', AI: 'integral' }
/**
 * The same at every level: one win and one loss together still bring 5 points.
 */
const integralChanges: Record<Outcome, number> = { win: 15, draw: 1, lose: -10 }
const flowTitles: Record<RatingLine, Record<Outcome, string>> = {
  strength: { win: '评测对局获胜', draw: '评测对局和棋', lose: '评测对局失利' },
  integral: { win: '战胜AI棋手', draw: '与AI棋手弈和', lose: '不敌AI棋手' },
}
const recordTitles: Record<RoomType, string> = { QLCP: '棋力评测', AI: 'AI博弈', HYDZ: '好友对战', QS: '棋社私人房' }
const mostCredit = 100
const judgedGames = 100

/** What a finished game changes: scores, credit, coins, levels, and the record that is kept of it. */
export class Settlement {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  settle(room: Room, game: Game, over: GameOver): GameEndPush {
    // Index and chair must agree: bySide takes the first as red, and changeScores picks each
    // change by chair.
    const players: Pair<Player> = [this.player(room, game, over, 0), this.player(room, game, over, 1)]
    const { result, reason, flagged } = over
    return {
      roomID: room.id,
      gameOver: { result, reason, ...(flagged !== undefined && { end_user: flagged }) },
      steps: game.moves.length,
      players: [faceOf(players[0]), faceOf(players[1])],
      plenk_game_end_data: {
        time: minuteText(seconds(this.core.clock)),
        // Before both have moved nobody has played.
        ...(players.every(({ made }) => made > 0) ? this.count(room, game, over, players) : this.countNothing(room, players)),
      },
    }
  }

  private player({ seats }: Room, game: Game, { result }: GameOver, chair: Chair): Player {
    const account = this.parts.accounts.get(seats[chair]?.uid ?? 0)
    // A result of 1 or 2 is the winner's chair plus one: with 2, chair 1 gets 'win' and chair 0
    // 'lose'.
    const outcome = result === 3 ? 'draw' : result - 1 === chair ? 'win' : 'lose'
    return { chair, account, outcome, made: turnOf(game).made[chair] }
  }

  private count(room: Room, game: Game, over: GameOver, players: Pair<Player>): Omit<EndData, 'time'> {
    const { type } = room
    // Friend and club games get no review, so their records carry neither report nor similar.
    const review = type === 'QLCP' || type === 'AI' ? reviewGame(game) : null
    // Comes before any score changes, so the record shows the grades with which the players sat
    // down. judgeStrength also reads the records afterwards.
    const chessid = this.keep(room, game, over, players, review)
    if (type === 'QLCP') {
      if (review) this.judgeStrength(players)
      return { chessid, nextNum: -1, report: review?.report, ...this.countRated(players, over, chessid) }
    }
    if (type === 'AI') return { chessid, report: review?.report, ...this.countAgainstComputer(players, room.level) }
    return { chessid, nextNum: -1 }
  }

  /**
   * Nothing is recorded, hence chessid 0, and a level is offered again: at level 7 nextNum is 7,
   * without a level it is -1.
   */
  private countNothing({ type, level }: Room, players: Pair<Player>): Omit<EndData, 'time'> {
    const line = ratingLines[type]
    return { chessid: 0, nextNum: level ?? -1, ...(line && { fen: this.standings(players, line) }) }
  }

  private countRated(players: Pair<Player>, over: GameOver, chessid: number): Partial<EndData> {
    const { copper, copperTasks, ratings } = this.parts
    // Both ratings are read before changeScores touches either, since the change depends on the
    // two together.
    const [red, black] = players.map(({ account }) => ratings.value(account.uid, 'strength'))
    // Seen from red's side: if red's win is worth 12, red is given 12 and black -12. A bot's half
    // is dropped in changeScores, so the sum need not be zero.
    const change = ratingChange(red ?? 0, black ?? 0, { win: 1, draw: 0.5, lose: 0 }[players[0].outcome])
    const scores = this.changeScores(players, 'strength', [change, -change])
    const coins = bySide(players, ({ account, made }): CopperGain =>
      account.bot ? { gain: 0, multiple: 1, capped: 0 } : copper.earn(account.uid, made, chessid))
    // Conduct and daily counts are for people; a bot has neither credit to lose nor tasks to fill
    // here.
    for (const player of players) {
      if (player.account.bot) continue
      this.judgeConduct(player, over)
      copperTasks.count(player.account.uid, player.made, player.outcome === 'win')
    }
    return { ...scores, copper: coins }
  }

  private countAgainstComputer(players: Pair<Player>, level: number | undefined): Pick<EndData, 'nextNum'> & Partial<EndData> {
    const scores = this.changeScores(players, 'integral', [integralChanges[players[0].outcome], integralChanges[players[1].outcome]])
    // The first who is no bot counts as the user; with none, neither the streak nor a level moves.
    const user = players.find(({ account }) => !account.bot)
    if (user) this.parts.ratings.countStreak(user.account.uid, user.outcome)
    // Without a level the game still changes scores and streak, but nextNum is -1. Otherwise
    // stages decides, and only a win can open the next level.
    const nextNum = user && level ? this.parts.stages.finish(user.account.uid, level, user.chair, user.outcome === 'win') : -1
    return { ...scores, nextNum }
  }

  /** Bots keep their scores. */
  private changeScores(players: Pair<Player>, line: RatingLine, changes: Pair<number>): Pick<EndData, 'fen' | 'changeNum' | 'upgrade'> {
    const { ratings } = this.parts
    // Has to be read before addGame below, or upgrade would compare the new value with itself and
    // never report a new grade.
    const before = bySide(players, ({ account }) => ratings.value(account.uid, line))
    const changeNum = bySide(players, ({ account, chair, outcome }) =>
      account.bot ? 0 : ratings.addGame(account.uid, line, { outcome, change: changes[chair], title: flowTitles[line][outcome] }))
    // A bot's value is the same before and after, so it ends up with isupgrade 0 without a case of
    // its own.
    const upgrade = { red: this.upgrade(players[0], line, before.red), black: this.upgrade(players[1], line, before.black) }
    return { fen: this.standings(players, line), changeNum, upgrade }
  }

  private standings(players: Pair<Player>, line: RatingLine): BySide<ScoreStanding> {
    return bySide(players, ({ account: { bot, uid } }) => {
      // A bot is shown by its strength even in a game for integral points, so the two sides may
      // stand on different scales.
      const own = bot ? 'strength' : line
      return standingOf(grades[own], this.parts.ratings.value(uid, own))
    })
  }

  private upgrade({ account }: Player, line: RatingLine, before: number): Upgrade {
    const { ratings } = this.parts
    const value = ratings.value(account.uid, line)
    const strengthname = gradeOf(grades[line], value)
    // Both conditions are needed: a gain within the same grade is no upgrade, and neither is a
    // drop into another grade.
    if (value <= before || strengthname === gradeOf(grades[line], before)) return { isupgrade: 0 }
    // An undefined place leaves out the whole entry; only the country falls back, to 1.
    const place = (message: string, scope: 'all' | 'province' | 'city') => {
      const num = ratings.place(account, line, scope)
      return num === undefined ? undefined : { message, num }
    }
    return {
      isupgrade: 1,
      strengthname,
      strength: { message: '当前等级分', num: value },
      exceed: { message: '超过了', num: `${ratings.ahead(account.uid, line)}%` },
      city: place(account.city, 'city'),
      province: place(account.province, 'province'),
      country: place('全国', 'all') ?? { message: '全国', num: 1 },
    }
  }

  private judgeConduct({ account: { uid, credit }, chair }: Player, { deserter }: GameOver): void {
    // Without a deserter both get the point, also whoever lost on time.
    const [change, title] = deserter === chair ? [-desertionCredit, '中途离开对局'] : [1, '按时完成对局']
    // Keeps credit within 0 to 100. At 100 a finished game gives 100 again, and the next line then
    // returns before anything is written to the account or the purse.
    const next = Math.max(0, Math.min(mostCredit, credit + change))
    if (next === credit) return
    this.parts.accounts.change(uid, { credit: next })
    // Books the difference that really took effect, which is smaller than change where the limit
    // cut it.
    this.parts.purse.add(uid, 'credit', next - credit, title)
  }

  private keep({ type, level }: Room, game: Game, { result, reason }: GameOver, players: Pair<Player>, review: GameReview | null): number {
    const { collections, gameReviews, ratings, records } = this.parts
    const [red, black] = players
    // Strength names the grade in every record, also for games that count towards integral.
    const gradeName = ({ account }: Player): string => gradeOf(strengthGrades, ratings.value(account.uid, 'strength'))
    const chessid = records.add({
      red_uid: red.account.uid, black_uid: black.account.uid, redname: red.account.nickname, blackname: black.account.nickname,
      redgrade: gradeName(red), blackgrade: gradeName(black), origin: originOfRoom[type], result, reason,
      title: level ? `${recordTitles[type]}第${level}关` : recordTitles[type], fen: game.start, moves: game.moves,
      scores: game.looks.map((look) => look?.score ?? null), report: review?.report, similar: review?.similar,
    })
    // The looks are stored under the chessid, so the record has to exist first.
    gameReviews.keepLooks(chessid, game.looks)
    collections.keepPromise(game.promisedTo ?? [], chessid)
    return chessid
  }

  private judgeStrength(players: Pair<Player>): void {
    const { ratings, records } = this.parts
    // People only: a bot's strength is not judged from its games.
    for (const { account: { bot, uid } } of players) if (!bot) ratings.judge(uid, records.similarities(uid, judgedGames))
  }
}

function bySide<T>([red, black]: Pair<Player>, of: (player: Player) => T): BySide<T> {
  return { red: of(red), black: of(black) }
}

function faceOf({ account: { nickname, avatar } }: Player): { nickname: string; avatar: string } {
  return { nickname, avatar }
}

/**
 * Progress from the current grade to the next: in a grade that starts at 100, with the next at
 * 200, a value of 130 gives orange 130, now 100, total 200. In the last grade total equals now and
 * nextName is empty.
 */
function standingOf(list: readonly Grade[], value: number): ScoreStanding {
  const strengthname = gradeOf(list, value)
  const index = list.findIndex(({ name }) => name === strengthname)
  const now = list[index]?.amount ?? 0
  const next = list[index + 1]
  return { orange: value, now, total: next?.amount ?? now, strengthname, nextName: next?.name ?? '' }
}
