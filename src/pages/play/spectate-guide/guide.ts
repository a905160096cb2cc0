/*
 * Holds a replay of a running game and a step that points into it; the position, the last move,
 * its notation and the buttons all follow from these two. Pushed moves extend the replay one at a
 * time, and when one can't be added, or the connection has resumed, the whole record is read again
 * and passes through seed. Whoever stands at the last move is carried along by new ones, anybody
 * else keeps his step. Pushes and resumed connections are ignored until seed has been given a
 * first record.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { useCenterToast } from '@/board/center-toast'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { buttonsAfter } from '@/components/bars/buttons-after'
import { Newest } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { pushChessMove } from '@/core/protocol/routes'
import { subscribeResumed } from '@/network/connection/resumed'
import { formatDigitMove } from '@/rules/move-text'
import { stepToChinese } from '@/rules/notation'
import { formatPosition } from '@/rules/position'
import { normalizePlayPayload, type HeldPlayData } from '@/services/play/play-data'
import { pickRedBlack } from '@/services/play/players/room-player'
import { readWatchedGame, withPlayedMove, type WatchedGame } from '@/services/play/watching/watched-game'
import { ensureSocketConnected, roomService, socketClient } from '@/wiring'

type Room = Partial<Pick<HeldPlayData, 'players' | 'initMap' | 'moves'>>

const stepMs = 1000

/** Goes through a game that is still played: back and forth, by itself, and along with its players. */
export function useGuide() {
  const room = shallowRef<Room | null>(null)
  const game = shallowRef<WatchedGame>(readWatchedGame({}))
  const step = ref(0)
  const maxStep = computed(() => game.value.moves.length)
  const atEnd = computed(() => step.value >= maxStep.value)
  const autoPlaying = ref(false)
  const note = useCenterToast()
  const readings = new Newest()
  let timer: ReturnType<typeof setInterval> | undefined

  function seed(next: Room): void {
    // Has to be read before the game is replaced, because atEnd depends on it. With 30 moves known
    // and 32 in the new record, step 30 goes on to 32 and step 10 stays; a record of only 8 moves
    // pulls step 10 back to 8.
    const isFollowing = room.value === null || atEnd.value
    room.value = next
    game.value = readWatchedGame(next)
    step.value = isFollowing ? maxStep.value : Math.min(step.value, maxStep.value)
  }

  async function reread(): Promise<void> {
    const isNewest = readings.begin()
    try {
      await ensureSocketConnected()
      const reply = await roomService.getPlayData({})
      const fresh = succeeded(reply) ? normalizePlayPayload(reply.data) : null
      // Readings can overlap, and a slow older answer would put an outdated record back. A reply
      // without moves leaves the game as it is.
      if (isNewest() && fresh?.moves !== undefined) seed(fresh)
    } catch {
      // What is known stays.
    }
  }

  const subscriptions = [
    subscribeResumed(() => {
      if (room.value) void reread()
    }),
    socketClient.on(pushChessMove, ({ data }) => {
      if (!room.value || !data) return
      // Taken before the move is added: afterwards the step is one short of the end, and nobody
      // would seem to be following.
      const isFollowing = atEnd.value
      const next = withPlayedMove(game.value, data)
      if (!next) return void reread()
      game.value = next
      if (isFollowing) step.value = maxStep.value
    }),
  ]
  // The interval doesn't belong to the scope and would go on ticking after the page has gone.
  onScopeDispose(() => {
    for (const stop of subscriptions) stop()
    readings.cancel()
    stopAutoPlay()
  })

  // Can be called when nothing is playing, since clearing an undefined or finished timer does
  // nothing.
  function stopAutoPlay(): void {
    clearInterval(timer)
    autoPlaying.value = false
  }

  function forward(): void {
    if (!atEnd.value) step.value++
  }

  function startAutoPlay(): void {
    if (atEnd.value) return
    autoPlaying.value = true
    note.say('开始自动播放')
    // From step 27 of 30 the third tick reaches 30 and ends the play. The end is looked up at each
    // tick, so a move pushed meanwhile adds one more.
    timer = setInterval(() => {
      forward()
      if (atEnd.value) endAutoPlay()
    }, stepMs)
  }

  function endAutoPlay(): void {
    stopAutoPlay()
    note.say('播放结束')
  }

  // Jumps to the last known move first, so that seed finds the step at the end and takes it along
  // to any moves the fresh record adds.
  function goToLatest(): void {
    step.value = maxStep.value
    void reread()
  }

  const buttons = computed((): StepBarItem[] => {
    const play = autoPlaying.value
      ? { label: '暂停', icon: 'icon-player-pause-f', run: endAutoPlay }
      : { label: '播放', icon: 'icon-player-play-f', disabled: atEnd.value, run: startAutoPlay }
    const atStart = step.value === 0
    return [
      ...buttonsAfter(stopAutoPlay, [{ label: '开局', icon: 'icon-player-skip-back', disabled: atStart, run: () => void (step.value = 0) }]),
      play,
      ...buttonsAfter(stopAutoPlay, [
        { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: atStart, run: () => void (step.value = Math.max(0, step.value - 1)) },
        { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: atEnd.value, run: forward },
        { label: '最新', icon: 'icon-player-skip-forward', disabled: atEnd.value, run: goToLatest },
      ]),
    ]
  })

  return proxyRefs({
    known: computed(() => room.value !== null),
    players: computed(() => pickRedBlack(room.value?.players ? { players: room.value.players } : null)),
    position: computed(() => formatPosition(game.value.positions[step.value])),
    lastMove: computed(() => game.value.moves[step.value - 1] ?? null),
    /** What led to the position, and who played it. */
    played: computed(() => {
      const { positions, moves } = game.value
      if (step.value === 0) return null
      // A move is named from the position before it, whose side to move is the one who played:
      // step 1 uses positions[0].
      const { board, side } = positions[step.value - 1]
      return { side, name: stepToChinese(board, formatDigitMove(moves[step.value - 1])) }
    }),
    step,
    maxStep,
    buttons,
    note,
    seed,
  })
}
