/*
 * Gathers what is drawn around a watched game: the seats, the position with its last move, and the
 * engine's arrow and badge. The step that is shown drives the judging: when it changes, a best
 * move is requested, the move itself arrives through a separate event, and only then can it be
 * compared with the one that was played. Without the chart, or outside the watching phase, the
 * step stays 0 and nothing is asked. When looking back, the board is read from the replayed line,
 * otherwise straight from the game.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import type { BoardArrow, BoardBadge } from '@/board/board-view'
import { toast } from '@/kit/dialogs'
import { lessonAiLevelRow, toRobotSetting } from '@/rules/ai-level'
import { gradeMove } from '@/rules/analysis/move-grade'
import { otherSide, type Side } from '@/rules/board'
import { normalizeIccsMove, parseIccsMove, type MovePoints } from '@/rules/move-text'
import { formatPosition } from '@/rules/position'
import { isSameMove, readWatchedGame } from '@/services/play/watching/watched-game'
import { writeHandoff } from '@/utils/handoff'
import { navigatePage } from '@/utils/navigation'
import { engineService } from '@/wiring'
import type { RoomClocks } from '../clock/clocks'
import type { FriendWaiting } from '../friends/waiting'
import type { RoomGame } from '../room-game'
import type { RoomSituation } from '../situation/situation'
import type { RoomTable } from '../table'

const best = '#2ba346'

interface Neighbours {
  table: RoomTable
  clocks: RoomClocks
  situation: RoomSituation
  waiting: FriendWaiting
}

/** What somebody who watches a game sees of it: the players, and with the chart each move as the engine judges it. */
export function useWatching(game: RoomGame, { table, clocks, situation, waiting }: Neighbours) {
  const exchanged = ref(false)
  const fullscreen = ref(false)
  const hint = shallowRef<{ step: number; move: MovePoints } | null>(null)

  // Exchanging inverts whatever the table says: with black at the bottom, true !== true gives
  // false, and red is below.
  const turned = computed(() => (table.bottomSide === 'black') !== exchanged.value)
  const isLookingAt = computed(() => table.isSpectator && table.roomPhase === 'watching' && situation.showAnalyse)
  // In the line positions[n] stands after n moves, so move n is moves[n - 1] and leads from
  // positions[n - 1] to positions[n].
  const line = computed(() => readWatchedGame((isLookingAt.value && game.state.playData) || {}))
  /** How many moves have led to the position that is shown. */
  const step = computed(() => (isLookingAt.value ? (situation.viewStep ?? line.value.moves.length) : 0))
  const isLookingBack = computed(() => isLookingAt.value && situation.viewStep !== null)

  // Who has won, and who plays next, stands beside the board.
  watch(() => game.state.gameOver, (end) => {
    if (end) fullscreen.value = false
  })

  // Whoever looks back doesn't miss the next move.
  watch(() => table.movesIndex, () => {
    if (!isLookingBack.value) return
    situation.follow()
    toast('局面同步中，请稍后')
  })

  // The position before the step is watched too, so that a line which brings another one under the
  // same step number drops the old hint and asks again. Step 0 has no move to judge.
  watch([step, () => line.value.positions[step.value - 1]], ([at, before]) => {
    hint.value = null
    if (at > 0 && before) void askHint(at)
  }, { immediate: true })

  // Asks what would have been best instead of the move that led to this step. For step 5 it sends
  // the position after 4 moves, with the one after 3 as the previous; step 1 has no previous one.
  // The reply serves only to report a refusal, and only while that step is still shown.
  async function askHint(at: number): Promise<void> {
    const position = (plies: number) => formatPosition(line.value.positions[plies])
    const reply = await engineService
      .getBestMove({
        type: 'practice',
        movesIndex: at - 1,
        robot_setting: toRobotSetting(lessonAiLevelRow),
        params: { currentId: at - 1, ...(isLookingBack.value && { isClick: true }) },
        board: position(at - 1),
        prev_board: at > 1 ? position(at - 2) : null,
        move_chess_data: null,
      })
      // The board is there without a hint, too.
      .catch(() => null)
    if (reply && reply.errno !== 0 && reply.message && at === step.value) toast(reply.message)
  }

  onScopeDispose(engineService.onBestMoveData(({ errno, data }) => {
    const move = parseIccsMove(normalizeIccsMove(data?.move))
    // The id ties an answer to its step: one asked for at step 5 carries 4, and is dropped once
    // step 6 is shown, because 4 !== 5.
    if (Number(errno ?? 0) !== 0 || !move || data.params.isAiPlay || data.params.currentId !== step.value - 1) return
    hint.value = { step: step.value, move }
  }))

  const judged = computed((): { arrows: BoardArrow[]; badge: BoardBadge | null } => {
    const at = step.value
    const { moves, positions } = line.value
    const [move, known] = [moves[at - 1], hint.value]
    // A hint kept from another step must not be drawn over this one, even if this is computed
    // before the watcher has cleared it.
    if (known?.step !== at || !move) return { arrows: [], badge: null }
    const [lastScore, nodeScore] = [situation.scores[at - 1], situation.scores[at]]
    const isCorrect = isSameMove(known.move, move)
    const grade = gradeMove({ lastScore, nodeScore, mover: positions[at - 1].side, isCorrect, isKjk: false })
    return {
      arrows: [{ ...known.move, color: best }],
      badge: grade && { at: move.to, text: grade.grade || '★', color: grade.color },
    }
  })

  /** Before a game the clocks show what the players will have. */
  function seatOf(side: Side) {
    // Goes by the table's bottom side and not by turned: an exchange alters the order of the
    // seats, while each side keeps its player and clock.
    const isBottom = side === table.bottomSide
    const player = isBottom ? table.meSlot : table.oppSlot
    // Without a time rule Number gives NaN, which becomes 0 here.
    const gametime = Number(table.timeRule?.gametime) || 0
    return {
      side,
      player,
      clock: waiting.waiting ? { gametime, steptime: 0, steptimeTotal: 0 } : isBottom ? clocks.myClock : clocks.oppClock,
      active: isBottom ? clocks.isMyTurn : clocks.isOppTurn,
      online: game.state.playerOnlineByUid[player?.uid ?? ''] ?? null,
      ready: side === 'red' ? waiting.redReady : waiting.blackReady,
    }
  }

  return proxyRefs({
    turned,
    fullscreen,
    position: computed(() => (isLookingBack.value ? formatPosition(line.value.positions[step.value]) : game.position)),
    lastMove: computed(() => (isLookingBack.value ? (line.value.moves[step.value - 1] ?? null) : game.lastMove)),
    arrows: computed(() => judged.value.arrows),
    badge: computed(() => judged.value.badge),
    /** From the top down. */
    seats: computed(() => {
      const bottom: Side = turned.value ? 'black' : 'red'
      return [otherSide(bottom), bottom].map(seatOf)
    }),
    exchange: () => void (exchanged.value = !exchanged.value),
    toggleFullscreen: () => void (fullscreen.value = !fullscreen.value),
    openGuide(): void {
      const { playData } = game.state
      if (!playData?.moves) return toast('对局尚无着法')
      const { players, initMap, moves } = playData
      writeHandoff('guideHandoff', { playData: { players, initMap, moves }, flip: turned.value })
      void navigatePage('/pages/play/spectate-guide')
    },
  })
}
