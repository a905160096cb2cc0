/*
 * Takes a game from its end to the result on the page, and from there to whatever follows. A
 * watcher builds the result and holds it back for a moment before it goes into `settle`; whoever
 * only watches gets a text in `spectResult` instead. The handlers then choose by room mode and
 * `search.matchEntered` between a new search, the hall, the levels and staying in a friend room.
 * They rely on what the watcher leaves behind, such as `nextNum` for the way to the next level.
 */
import { computed, onScopeDispose, proxyRefs, shallowRef, watch } from 'vue'
import type { BoardPlay } from '@/board/board-play'
import type { GameLessons } from '@/components/lesson/game-lessons'
import { systemClock } from '@/core/clock'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { goBack, replacePage, urlBelow } from '@/kit/pages'
import { ratingPrompt } from '@/page-services'
import { noteGuestGame } from '@/platform/auth/guest-prompts'
import { nextLevel } from '@/services/play/matching/next-level'
import type { PlayerSlot } from '@/services/play/players/room-player'
import { spectatorResultText } from '@/services/play/result/game-result'
import { buildRoomSettleView, type RatedSettle, type SettleContext, type SimpleRoomSettle } from '@/services/play/result/room-settle'
import { roomTypeFriend, roomTypeLevel, roomTypeRated } from '@/services/play/room-mode'
import { clearRoomFinished, markRoomFinished } from '@/services/play/ways/finished-room'
import { handoffToReport } from '@/utils/handoff'
import { inviteManager, roomService } from '@/wiring'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'
import type { RoomLeaving } from '../ways/leaving'
import { shareGame } from '../ways/share'

export type RoomSettle = ReturnType<typeof useRoomSettle>

/** The board stays alone with its last position before the result comes. */
const resultDelayMs = 1000
const levelsPath = '/pages/play/ai-guanka'
const noResult = { text: '', chessid: 0 }

interface Neighbours {
  table: RoomTable
  leaving: RoomLeaving
  play: BoardPlay
  lessons: GameLessons
  /** Another search of the same kind, in place of this page. */
  search: { matchEntered: boolean; matchRematchNav(isAtOnce?: boolean): Promise<void> }
}

/** The end of a game: its tip, its result, and what can follow. */
export function useRoomSettle(game: RoomGame, { table, leaving, play, lessons, search }: Neighbours, level: number | null) {
  const { ctrl } = game
  const settle = shallowRef<SimpleRoomSettle | RatedSettle | null>(null)
  /** For whoever watches: who has won, and the game's record. */
  const spectResult = shallowRef(noResult)
  // 0 stands for a game without a record; lessons and review both check for it.
  const chessid = computed(() => game.state.gameOver?.raw.plenk_game_end_data.chessid ?? 0)
  let nextNum: number | null = null
  let stopWaiting = () => {}

  // A page that is loaded again may hear of the end before it knows who has played.
  watch(() => (game.state.playData ? game.state.gameOver : null), (end) => {
    // A result that still waits for its second belongs to the former end; left running, it would
    // appear over the next game.
    stopWaiting()
    settle.value = null
    if (!end) return clearRoomFinished()
    markRoomFinished(game.state.roomID)
    const context = settleContext()
    // A level room that was reached through the search is settled as a rated one. `table.roomMode`
    // itself still says level, so the handlers below ask for `matchEntered` again.
    const mode = table.roomMode === roomTypeLevel && search.matchEntered ? roomTypeRated : table.roomMode
    const { settle: result, tipKind, nextNum: next } = buildRoomSettleView(end.raw, context, mode, table.isClubTable)
    const { result: winner, reason } = end.raw.gameOver
    nextNum = next
    const isBoardsWord = tipKind === 'gameCheckmate' || tipKind === 'gameStalemate'
    if (isBoardsWord) play.showGameTip(tipKind)
    // Spectators stop here: they confirm nothing, load no lessons, and `settle` stays null for
    // them.
    if (context.isSpectator) {
      spectResult.value = { text: spectatorResultText(winner, context.me.nickname, context.opponent.nickname), chessid: chessid.value }
      return
    }
    // The result is built from what has already come, so a failed confirmation holds nothing up.
    roomService.confirmEnding({ roomID: game.state.roomID }).catch(() => undefined)
    if (result.layout !== 'simple' && chessid.value > 0) void lessons.load(chessid.value)
    // The winner is 2 for black and 1 for red. With black at the user's hand a 2 notes a win; a 1,
    // or another code, notes none.
    ratingPrompt.noteWin(winner === (context.mySide === 'black' ? 2 : 1))
    noteGuestGame(systemClock)
    // The toast is given the same 1000 ms as the delay, so it makes way when the result comes.
    // Mate and stalemate have had their tip on the board instead.
    if (!isBoardsWord && reason) toast(`棋局结束 ${reason}`, { ms: resultDelayMs })
    stopWaiting = systemClock.after(resultDelayMs, () => void (settle.value = result))
  })
  // Wrapped in a function because `stopWaiting` is replaced with each end; handed over directly,
  // it would stay the empty one from the start.
  onScopeDispose(() => stopWaiting())

  function settleContext(): SettleContext {
    const { isSpectator, movesIndex, meSlot, oppSlot } = table
    const face = (player: PlayerSlot | null, nickname: string) => player ?? { nickname, rankText: '暂无级别', avatar: '' }
    return { mySide: game.state.mySide, isSpectator, movesIndex, me: face(meSlot, '我'), opponent: face(oppSlot, '对手') }
  }

  function onSettleExit(): void {
    void ctrl.leaveRoom({ skipExitEvent: true })
    if (table.roomMode === roomTypeLevel && search.matchEntered) void leaving.goOnTo(() => search.matchRematchNav())
    else leaving.leaveToHall()
  }

  /** A friend room waits for its next game. */
  async function onSettleClose(): Promise<void> {
    // In the other modes there is nothing to wait for, so closing the result is leaving.
    if (table.roomMode !== roomTypeFriend) return onSettleExit()
    settle.value = null
    const reply = await ctrl.closeResult()
    // Without a reply, or with a refusal, the room can't be counted on for another game.
    if (!reply || !succeeded(reply)) onSettleExit()
  }

  async function onSettleRematch(): Promise<void> {
    clearRoomFinished()
    if (table.roomMode === roomTypeFriend) return onSettleClose()
    // Read before the room is left, so that nothing the leaving does to the state can change the
    // choice.
    const isSearch = table.roomMode === roomTypeRated || search.matchEntered
    await ctrl.leaveRoom({ skipExitEvent: true })
    await leaving.goOnTo(() => (isSearch ? search.matchRematchNav(true) : openLevels()))
  }

  /** They lead on into the next one by themselves. */
  async function openLevels(): Promise<void> {
    // Null and 0 both mean that the result named no next level. With level 12 open, a `nextNum` of
    // 13 writes 13, and a 0 writes 12 again; without either number nothing is written.
    const next = nextNum === null || nextNum === 0 ? level : nextNum
    if (next && next > 0) nextLevel.write(next)
    // Going back to a levels page that is already below avoids a second one on the stack.
    const isBelow = urlBelow()?.startsWith(levelsPath)
    await (isBelow ? goBack() : replacePage(levelsPath))
  }

  return proxyRefs({
    settle,
    /** It takes the place of the players and the tools. */
    full: computed(() => (settle.value && settle.value.layout !== 'simple' ? settle.value : null)),
    simple: computed(() => (settle.value?.layout === 'simple' ? settle.value : null)),
    spectResult,
    onSettleExit,
    onSettleClose,
    onSettleRematch,
    onSettleInvite(): void {
      const uid = table.oppSlot?.uid
      if (uid) void inviteManager.sendInvite(uid)
      else void leaving.goOnTo(() => replacePage('/pages/play/invite'))
    },
    onSettleShare: () => shareGame(table.roomMode, chessid.value),
    async onSettleReview(): Promise<void> {
      if (chessid.value <= 0) return toast('本局棋谱尚未生成')
      const title = table.roomMode === roomTypeLevel && level ? `第${level}关` : ''
      // Handed over before the page changes, since the report page is opened without any
      // arguments.
      handoffToReport({ kind: 'chessid', chessid: chessid.value, mySide: game.state.mySide, title })
      if (!(await leaving.goOnTo(() => replacePage('/pages/analyse/report')))) toast('网络未连接，请检查网络后重试')
    },
    async onSpectResultConfirm(): Promise<void> {
      spectResult.value = noResult
      // Closing the result keeps a spectator in a friend room; from other rooms he goes to the
      // hall.
      if (table.roomMode === roomTypeFriend) await ctrl.closeResult()
      else {
        void ctrl.leaveRoom({ skipExitEvent: true })
        leaving.leaveToHall()
      }
    },
  })
}
