import type { Side } from '@/rules/board'
import type { GameSoundName } from '@/services/sound/sound-player'
import { resultTipKind, type Rematch, type ResultStamp } from './game-result'

export interface SettlePlayer {
  nickname: string
  rankText: string
  avatar?: string
  /** Stands in for a missing avatar. */
  pieceGlyph?: string
  /** The colour of the ring around it. */
  avClass?: Side
}

/** A finished game that only this device has judged, as its result is shown. */
export interface LocalSettle {
  resultKind: ResultStamp
  layout: 'simple'
  /** Who beat whom. */
  resultLine: string
  /** What kind of game, how long, and why it ended. */
  subline: string
  timeLine: null
  me: SettlePlayer
  opponent: SettlePlayer
  ratingText: string
  scoreText: string
  bar: null
  showScores: false
  rematchKind: Rematch
  reviewable: boolean
}

export interface LocalGame {
  /** null is a draw. */
  userWin: boolean | null
  reason: string
  movesIndex: number
  levelName: string
  userIsRed: boolean
  userIsFirst?: boolean
  /** A position that is practised. */
  endingMode?: boolean
  modeLabel?: string
  lossRematchKind?: Rematch
  me: SettlePlayer
  opponent: SettlePlayer
}

export function buildLocalSettleView(game: LocalGame): { settle: LocalSettle; tipKind: GameSoundName } {
  const { userWin, movesIndex, me, opponent } = game
  const resultKind = userWin === null ? 'he' : userWin ? 'sheng' : 'fu'
  const label = game.endingMode ? game.modeLabel || '练一练' : '人机对战'
  return {
    tipKind: resultTipKind(game.reason, resultKind),
    settle: {
      resultKind,
      layout: 'simple',
      resultLine: game.endingMode ? '' : resultLine(game),
      subline: `${label}，共${Math.ceil(movesIndex / 2)}回合，${game.reason || '对局结束'}`,
      timeLine: null,
      me,
      opponent,
      ratingText: '—',
      scoreText: '—',
      bar: null,
      showScores: false,
      rematchKind: userWin ? 'again' : game.lossRematchKind ?? 'again',
      reviewable: movesIndex > 0,
    },
  }
}

function resultLine({ userWin, userIsFirst, userIsRed, opponent, levelName }: LocalGame): string {
  const hand = (userIsFirst ?? userIsRed) ? '先' : '后'
  const word = userWin === null ? '和' : userWin ? '胜' : '负'
  return [hand + word, opponent.nickname || levelName].filter(Boolean).join(' ')
}
