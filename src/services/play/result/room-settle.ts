/*
 * Builds the view of a finished game from the service's end push and what the page knows.
 * `buildRoomSettleView` works out the stamp, pieces and tip that the modes share, then spreads the
 * lines of one mode over that head: friend, level, or rated for every other mode. Later spreads
 * win, which is how a rated game puts its own names and grades over those of the head. The
 * functions keep no state, and the clock is read only where `now` is missing.
 */
import { record, textOf } from '@/core/json'
import type { GameEndPush } from '@/core/protocol/room'
import { openingPlies } from '@/rules/analysis/review-report'
import { otherSide, type Side } from '@/rules/board'
import { numberOr } from '@/rules/value'
import type { GameSoundName } from '@/services/sound/sound-player'
import { formatMonthDayTime, formatServiceTime } from '@/utils/dates'
import { resolveMediaUrl } from '@/utils/pictures/media-url'
import { parseCopperGain, type CopperGain } from '../copper/copper-gain'
import { roomTypeFriend, roomTypeLevel, type RoomMode } from '../room-mode'
import { resultKindForViewer, resultTipKind, type Rematch, type ResultStamp } from './game-result'
import { parseRankUpgrade, type RankUpgrade } from './rank-upgrade'
import { parseSettleRadar, type SettleRadar } from './settle-radar'
import type { SettlePlayer } from './settle-view'

/** What the room's page knows of a game that has ended. */
export interface SettleContext {
  mySide: Side | null
  isSpectator: boolean
  /**
   * The page's own count of plies, used when the push says 0 steps.
   */
  movesIndex: number
  /** Red and black, for whoever watches. */
  me: SettlePlayer
  opponent: SettlePlayer
  now?: Date
}

interface SettleHead {
  resultKind: ResultStamp
  /** What kind of game, how long, and why it ended. */
  subline: string
  me: SettlePlayer
  opponent: SettlePlayer
  /** There is a record to look at. */
  reviewable: boolean
}

/** The small result of AI levels and friends' games. */
export interface SimpleRoomSettle extends SettleHead {
  layout: 'simple'
  /** Who beat whom. */
  resultLine: string
  timeLine: string | null
  /** What the third button does. */
  rematchKind: Rematch
}

/** The full result of a rated game. */
export interface RatedSettle extends SettleHead {
  /**
   * Tells the two results apart: a small one has 'simple' here, a rated one has nothing.
   */
  layout?: undefined
  ratingText: string
  scoreText: string
  /** The way to the next grade, which begins at `goal`. */
  bar: { leftName: string; nextName: string; rating: number; goal: number; pct: string } | null
  upgrade: RankUpgrade | null
  radar: SettleRadar | null
  /** It ended in its opening. */
  brief: boolean
  copper: CopperGain | null
}

export interface SettleView {
  settle: SimpleRoomSettle | RatedSettle
  tipKind: GameSoundName
  /** The AI level to play next; -1 for none, null when the service doesn't say. */
  nextNum: number | null
}

/** An AI level that was entered by matching has the result of a rated game. */
export function buildRoomSettleView(end: GameEndPush, context: SettleContext, mode: RoomMode, clubTable = false): SettleView {
  const { result, reason } = end.gameOver
  const data = end.plenk_game_end_data
  const resultKind = resultKindForViewer(result, context)
  const isBlack = context.mySide === 'black'
  // Without a side of one's own `isBlack` is false, so `me` gets red's piece and `opponent`
  // black's.
  const head = {
    resultKind,
    me: withPiece(context.me, isBlack),
    opponent: withPiece(context.opponent, !isBlack),
    reviewable: data.chessid > 0,
  }
  const view = { tipKind: resultTipKind(reason, resultKind), nextNum: null }
  if (mode === roomTypeFriend) return { ...view, settle: { ...head, ...friendSettle(end, context, clubTable) } }
  if (mode !== roomTypeLevel) return { ...view, settle: { ...head, ...ratedSettle(end, context, head) } }
  // Only a level passes this number on. -1 makes the third button close, while null still offers
  // to continue.
  const nextNum = numberOr(data.nextNum, null)
  return { ...view, nextNum, settle: { ...head, ...levelSettle(end, context, nextNum) } }
}

type OwnLines = Omit<SimpleRoomSettle, 'resultKind' | 'me' | 'opponent' | 'reviewable'>

function levelSettle(end: GameEndPush, context: SettleContext, nextNum: number | null): OwnLines {
  const { mySide, me, opponent } = context
  // Black moves second, so a game lost as black reads 后负 and one won as red 先胜.
  const hand = mySide === 'black' ? '后' : '先'
  return {
    layout: 'simple',
    subline: simpleSubline('AI博弈', end, context),
    resultLine: `${me.nickname} ${hand}${resultWord(end, mySide ?? 'red')} ${opponent.nickname}`,
    timeLine: null,
    rematchKind: nextNum === -1 ? 'close' : 'continue',
  }
}

/** Tells everything from red, who moves first. */
function friendSettle(end: GameEndPush, context: SettleContext, clubTable: boolean): OwnLines {
  const { mySide, me, opponent, now = new Date() } = context
  // The two swap when the user is black: with 甲 as the user and 乙 as red, a win for black reads 乙
  // 先负 甲.
  const [red, black] = mySide === 'black' ? [opponent, me] : [me, opponent]
  return {
    layout: 'simple',
    subline: simpleSubline(clubTable ? '棋社私人房' : '好友对战', end, context),
    resultLine: `${red.nickname} 先${resultWord(end, 'red')} ${black.nickname}`,
    timeLine: `弈于${formatServiceTime(end.plenk_game_end_data.time) || formatMonthDayTime(now)}`,
    rematchKind: 'again',
  }
}

/**
 * The upgrade is told from `context.me.rankText`, the grade that the page held, because
 * `withRecord` may already have put the grade from the push into `me`.
 */
function ratedSettle(end: GameEndPush, context: SettleContext, players: Pick<SettleHead, 'me' | 'opponent'>) {
  const { isSpectator, now = new Date() } = context
  const data = end.plenk_game_end_data
  const side = context.mySide ?? 'red'
  const rounds = `共 ${roundsOf(end, context)} 回合，${end.gameOver.reason}`
  const { orange, now: from, total: to, strengthname, nextName } = standingOf(end, side)
  // A value that is no number becomes null, so that the texts show a dash and not a false 0.
  const [rating, lower, upper] = [orange, from, to].map((value) => numberOr(value, null))
  const change = numberOr(data.changeNum?.[side], null)
  // Before both have moved nobody has played.
  const uncounted = change === null && data.chessid === 0 ? '，双方都走过棋才计分' : ''
  // `upper > lower` also keeps the divisor of `pct` above zero. From 1500 to 1600 a rating of 1550
  // gives 50%; a rating outside the range is held at 0% or 100%.
  const hasBar = rating !== null && lower !== null && upper !== null && upper > lower
  return {
    subline: isSpectator ? `${winnerText(end)} · ${rounds}` : `棋力测评${rounds}${uncounted}，${formatMonthDayTime(now)}`,
    me: withRecord(players.me, end, side),
    opponent: withRecord(players.opponent, end, otherSide(side)),
    ratingText: rating === null ? '—' : String(rating),
    scoreText: change === null ? '—' : `${change > 0 ? '+' : ''}${change}`,
    bar: hasBar
      ? {
          leftName: textOf(strengthname),
          nextName: textOf(nextName),
          rating,
          goal: upper,
          pct: `${Math.round(Math.min(1, Math.max(0, (rating - lower) / (upper - lower))) * 100)}%`,
        }
      : null,
    upgrade: parseRankUpgrade(data.upgrade, side, context.me.rankText),
    radar: parseSettleRadar(data.report, side),
    brief: pliesOf(end, context) <= openingPlies,
    copper: isSpectator ? null : parseCopperGain(data, side),
  }
}

/**
 * Gives an object even when the push has no standings, since the callers take fields from it
 * directly.
 */
function standingOf(end: GameEndPush, side: Side) {
  const standings = end.plenk_game_end_data.fen
  return record<NonNullable<typeof standings>[Side]>(standings?.[side])
}

function withRecord(player: SettlePlayer, end: GameEndPush, side: Side): SettlePlayer {
  // Seat 0 is red and seat 1 black. Fields that are empty in the push leave what the page already
  // had.
  const row = end.players[side === 'red' ? 0 : 1]
  return {
    ...player,
    nickname: row?.nickname?.trim() || player.nickname,
    avatar: resolveMediaUrl(row?.avatar) || player.avatar,
    rankText: textOf(standingOf(end, side).strengthname).trim() || player.rankText,
  }
}

function withPiece(player: SettlePlayer, isBlack: boolean): SettlePlayer {
  return { ...player, pieceGlyph: isBlack ? '将' : '帅', avClass: isBlack ? 'black' : 'red' }
}

/**
 * A watcher's stamp says won whichever side has won, so his line names the winner first.
 */
function simpleSubline(label: string, end: GameEndPush, context: SettleContext): string {
  const line = `${label}，共${roundsOf(end, context)}回合，${end.gameOver.reason || '对局结束'}`
  return context.isSpectator ? `${winnerText(end)} · ${line}` : line
}

/**
 * 0 steps counts as not told, hence `||` and not `??`.
 */
function pliesOf({ steps }: GameEndPush, { movesIndex }: SettleContext): number {
  return steps || movesIndex
}

/**
 * A half round counts as a whole one: 37 plies are 19 rounds.
 */
function roundsOf(end: GameEndPush, context: SettleContext): number {
  return Math.ceil(pliesOf(end, context) / 2)
}

function winnerText({ gameOver: { result } }: GameEndPush): string {
  return result === 1 ? '红方胜' : result === 2 ? '黑方胜' : '和棋'
}

/** Without a result both have lost. */
function resultWord({ gameOver: { result } }: GameEndPush, side: Side): string {
  if (result === 3) return '和'
  return result === (side === 'red' ? 1 : 2) ? '胜' : '负'
}
