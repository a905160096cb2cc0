import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { toast } from '@/kit/dialogs'
import { isSameBoard, otherSide, pieceSide, type Board, type Side } from '@/rules/board'
import { parseFenBoard } from '@/rules/fen'
import { exposesOwnGeneral, hasLegalMove, isSideInCheck, legalTargets } from '@/rules/legality'
import type { MovePoints } from '@/rules/move-text'
import { boardAfterMove } from '@/rules/play-move'
import type { BoardPoint } from '@/rules/point'
import { createGameTipQueue } from '@/services/play/game-tip-queue'
import type { GameSoundName } from '@/services/sound/sound-player'
import { soundPlayer } from '@/wiring'
import { isSameSquare } from './drawing/pieces'

/** Closer taps are one finger that trembles. */
const tapDebounceMs = 45

/** A game as its board knows it. */
export interface Game {
  /** An own move shows at once; refused, it is simply gone again. */
  readonly position: string
  readonly lastMove: MovePoints | null
  /** Whose pieces the user may move now; null: nobody's. */
  readonly mover: Side | null
  /** Only legal moves arrive; false: refused at once. */
  play(move: MovePoints): boolean
  /** A tap while `mover` is null. */
  onVainTap?(): void
  /** Has landed, whoever made it; instead of check, capture or knock. */
  onPlayed?(move: PlayedMove): void
}

export interface PlayedMove extends MovePoints {
  by: Side
  /** The letter of what was taken, or "". */
  captured: string
  checks: boolean
}

export type BoardPlay = ReturnType<typeof useBoardPlay>

/** Plays a game on a `GameBoard`, which gets what this brings: taps, marks, refusals, sounds and tips. */
export function useBoardPlay(game: Game) {
  const chosen = shallowRef<{ square: BoardPoint; position: string } | null>(null)
  const picked = computed(() => (game.mover && chosen.value?.position === game.position ? chosen.value.square : null))
  const board = computed(() => parseFenBoard(game.position))
  const targets = computed(() => (picked.value ? legalTargets(board.value, picked.value) : []))
  let lastTapAt = 0

  function tap(place: BoardPoint | string): void {
    const now = Date.now()
    if (typeof place === 'string' || now - lastTapAt < tapDebounceMs) return
    lastTapAt = now
    const { mover } = game
    const from = picked.value
    if (!mover) return game.onVainTap?.()
    if (from && targets.value.some((target) => isSameSquare(target, place))) {
      chosen.value = null
      game.play({ from, to: place })
    } else if (pieceSide(board.value[place.y][place.x]) === mover && !isSameSquare(from, place)) {
      chosen.value = { square: place, position: game.position }
      soundPlayer.playSelect()
    } else if (from && exposesOwnGeneral(board.value, from, place)) {
      toast(isSideInCheck(board.value, mover) ? '将军！请应将' : '不能送将，请变招')
    } else {
      chosen.value = null
    }
  }

  /** The tip over the board, "" for none. */
  const tip = ref<GameSoundName | ''>('')
  const tips = createGameTipQueue({
    show: (kind) => void (tip.value = kind),
    hide: () => void (tip.value = ''),
    sound: (kind) => soundPlayer.playGameTip(kind),
  })

  /** The moves whose pieces are still on their way, with the positions that they lead to. */
  let underWay: { position: string; move: PlayedMove }[] = []
  let standing = ''
  /** Says how the game stands, in place of what the move does, when that has landed. */
  let verdict: { position: string; kind: GameSoundName } | null = null

  watch(() => game.position, (position, before) => {
    const move = playedBetween(before, position, game.lastMove)
    // Nothing is heard of moves that are taken back or overtaken by another position.
    underWay = move ? [...underWay, { position, move }] : []
  })

  function landed(position: string): void {
    standing = position
    const index = underWay.findIndex((each) => each.position === position)
    const [arrived] = underWay.splice(0, index + 1).slice(-1)
    const kind = verdict?.position === position ? verdict.kind : null
    if (arrived && !game.onPlayed) return announce(arrived.move, parseFenBoard(position), kind)
    if (arrived) game.onPlayed?.(arrived.move)
    if (kind) tips.push(kind)
  }

  function announce({ by, captured, checks }: PlayedMove, after: Board, kind: GameSoundName | null): void {
    soundPlayer.vibrate()
    if (kind) tips.push(kind)
    // The end of the game says that there is no move left.
    else if (!hasLegalMove({ board: after, side: otherSide(by) })) soundPlayer.playDrop()
    else if (checks) tips.push('gameChecked')
    else if (captured) tips.push('gameEat')
    else soundPlayer.playDrop()
  }

  onScopeDispose(() => {
    tips.clear()
    soundPlayer.stopAll()
  })

  return proxyRefs({
    picked,
    targets,
    tip,
    tap,
    landed,
    /** At once, or when the last move has landed. */
    showGameTip(kind: GameSoundName): void {
      if (standing === game.position) tips.push(kind)
      else verdict = { position: game.position, kind }
    },
  })
}

/** Null unless this one move leads from one position to the other. */
function playedBetween(before: string, after: string, move: MovePoints | null): PlayedMove | null {
  if (!move) return null
  const board = parseFenBoard(before)
  const { from, to } = move
  const by = pieceSide(board[from.y][from.x])
  const next = boardAfterMove(board, move)
  if (!by || !isSameBoard(next, parseFenBoard(after))) return null
  return { from, to, by, captured: board[to.y][to.x], checks: isSideInCheck(next, otherSide(by)) }
}
