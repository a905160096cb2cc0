/*
 * Plays short games through `useBoardPlay` and checks what is picked, what the position becomes
 * and what the user hears. The mocked toast and sounds push to one list, `heard`, so their order
 * can be compared too. `open` makes a reactive game that carries out its own moves; the tests then
 * tap squares and say when the board has landed. Timers are fake and move only as far as `tap`,
 * `land` or a test advances them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive, type EffectScope } from 'vue'
import type { Side } from '@/rules/board'
import { startBoardFen } from '@/rules/fen'
import { formatIccsMove, parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { formatPosition, parsePosition, positionAfter } from '@/rules/position'
import { useBoardPlay, type Game } from './board-play'

/**
 * Mocks are moved above the imports, so the list they push to has to be made even earlier.
 */
const heard = vi.hoisted((): string[] => [])

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => heard.push(text) }))
vi.mock('@/wiring', () => ({
  soundPlayer: {
    playSelect: () => heard.push('select'),
    playDrop: () => heard.push('drop'),
    playGameTip: (kind: string) => heard.push(kind),
    vibrate: () => {},
    stopAll: () => {},
  },
}))

let scope: EffectScope

beforeEach(() => {
  heard.length = 0
  vi.useFakeTimers()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/** A game of one user who moves both sides, unless `mover` says otherwise; its board lands at once or not at all. */
function open(position: string, own: Partial<Game> = {}) {
  const game = reactive({
    position,
    lastMove: null as MovePoints | null,
    mover: 'red' as Side | null,
    play(move: MovePoints): boolean {
      show(formatIccsMove(move.from, move.to))
      return true
    },
    ...own,
  })
  function show(move: string): void {
    Object.assign(game, { position: formatPosition(positionAfter(parsePosition(game.position), move)), lastMove: parseMoveCoords(move) })
  }
  const play = scope.run(() => useBoardPlay(game))
  if (!play) throw new Error('no scope')
  play.landed(position)
  return {
    game,
    play,
    show,
    tap(square: string) {
      // Keeps two taps apart; without the pause a second one on the same point is taken for a
      // tremble, as a test below checks.
      vi.advanceTimersByTime(50)
      // The parser takes moves, so the square is doubled: `d1` is read as `d1d1`, whose start is x
      // 3, y 8.
      const place = parseMoveCoords(square + square)?.from
      if (place) play.tap(place)
    },
    /** All that was heard since the last call. */
    hear: () => heard.splice(0).join(' '),
    async land() {
      // Lets watchers see the new position before it is reported as landed.
      await nextTick()
      play.landed(game.position)
      vi.advanceTimersByTime(250)
    },
  }
}

/** The red rook on d1 covers its general; that on a5 can give check. */
const covered = '3rk4/9/9/9/9/R8/9/9/3R5/3K5'
/**
 * With d1 empty, the black rook on d9 attacks the red general down the file.
 */
const checked = '3rk4/9/9/9/9/R8/9/9/9/3K5'

it('picks a piece, moves it, and says why it may not leave its general', () => {
  const { play, game, tap, hear } = open(covered)
  tap('d1')
  // Along the file only, up to the rook that it can take.
  expect([play.picked, play.targets.length, hear()]).toEqual([{ x: 3, y: 8 }, 8, 'select'])
  // Sideways the rook would lay its general open: the move is refused and the piece stays picked.
  // The rook can't reach b6 at all, and that tap just lets it go.
  tap('a1')
  expect([play.picked, hear()]).toEqual([{ x: 3, y: 8 }, '不能送将，请变招'])
  tap('b6')
  expect(play.picked).toBeNull()
  tap('d1')
  tap('d1')
  expect(play.picked).toBeNull()
  tap('a4')
  tap('d1')
  tap('d9')
  expect([play.picked, game.position]).toEqual([null, '3Rk4/9/9/9/9/R8/9/9/9/3K5 b'])

  const answer = open(checked)
  answer.tap('a4')
  answer.hear()
  answer.tap('a5')
  // Of all the points on the rook's row only d4 is left, where it blocks the file.
  expect([answer.play.targets, answer.hear()]).toEqual([[{ x: 3, y: 5 }], '将军！请应将'])
})

it('leaves taps out of turn to the game, and one finger’s tremble to nobody', () => {
  const onVainTap = vi.fn()
  const { play, game, tap } = open(startBoardFen, { onVainTap })
  tap('h2')
  play.tap({ x: 7, y: 7 })
  expect(play.picked).toEqual({ x: 7, y: 7 })
  game.mover = null
  tap('e2')
  expect([play.picked, onVainTap.mock.calls.length]).toEqual([null, 1])
})

it('is heard when a piece lands, whoever moved it', async () => {
  const { game, show, land, hear, play } = open(startBoardFen)
  const seen: string[] = []
  for (const move of ['h2e2', 'h9g7', 'e2e6', 'a4e4']) {
    // From a4 to e4 the rook attacks the general on e9. The replaced position lands first,
    // unheard.
    if (move === 'a4e4') game.position = checked
    await land()
    show(move)
    await nextTick()
    expect(hear()).toBe('')
    await land()
    // The sound, then the tip; a plain drop has no tip.
    seen.push(`${hear()} ${play.tip}`.trim())
    vi.advanceTimersByTime(1000)
  }
  expect(seen).toEqual(['drop', 'drop', 'gameEat gameEat', 'gameChecked gameChecked'])
})

it('says nothing of moves that are taken back, nor of another position', async () => {
  const { game, show, land, hear } = open(startBoardFen)
  show('h2e2')
  await nextTick()
  Object.assign(game, { position: startBoardFen, lastMove: null })
  await land()
  // The named move doesn't lead to this position, so nothing is heard of it.
  Object.assign(game, { position: covered, lastMove: parseMoveCoords('h2e2') })
  await land()
  expect(hear()).toBe('')
})

it('lets the game speak in place of check and knock', async () => {
  const { show, land, hear, play } = open(startBoardFen)
  show('b2b9')
  // Asked for while the cannon is on its way, the tip waits for the landing and takes the place of
  // the capture's `gameEat`.
  play.showGameTip('gameWin')
  expect(play.tip).toBe('')
  await land()
  expect([hear(), play.tip]).toEqual(['gameWin', 'gameWin'])

  const onPlayed = vi.fn()
  // A game with `onPlayed` is given the facts of the move, and the capture makes no sound of its
  // own.
  const other = open(startBoardFen, { onPlayed })
  other.show('b2b9')
  await other.land()
  expect([onPlayed.mock.calls, other.hear()]).toEqual([[[{ ...parseMoveCoords('b2b9'), by: 'red', captured: 'n', checks: false }]], ''])
})
