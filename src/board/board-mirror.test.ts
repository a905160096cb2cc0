/*
 * Drives a `BoardMirror` on a manual clock and checks it by the messages it hands to its sink. A
 * message carries a log of commands, the newest last, and may carry a checkpoint with the state to
 * rebuild from. `written` empties the collected messages while `inCheckpoint` only looks at the
 * last of them, so within a test the checkpoint has to be read first.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { startBoardFen } from '@/rules/fen'
import type { BoardCommandMessage, BoardCommandType, BoardStateEntry } from './command'
import { BoardMirror } from './board-mirror'

let clock: ManualClock
let board: BoardMirror
let messages: BoardCommandMessage[]

beforeEach(() => {
  clock = new ManualClock()
  messages = []
  board = new BoardMirror(clock)
  board.init({ width: 359, height: 414, cmdSink: (message) => messages.push(message) })
  board.setBoard(startBoardFen)
  // Drops what the setup wrote, so that tests count only their own messages.
  messages.length = 0
})

/** The types written since the last call. */
function written(): BoardCommandType[] {
  // A log repeats earlier commands, so only its last one is new. An empty log counts as `init`.
  return messages.splice(0).map(({ log }) => log.at(-1)?.type ?? 'init')
}

function inCheckpoint<Type extends BoardCommandType>(type: Type): BoardStateEntry | undefined {
  return messages.at(-1)?.checkpoint?.state.find((entry) => entry.type === type)
}

/**
 * Points count from the upper left: file h is x 7, and rank 2 is y 9 − 2 = 7.
 */
const h2e2 = { from: { x: 7, y: 7 }, to: { x: 4, y: 7 } }

describe('the position', () => {
  it('follows moves in each form, and ignores those from an empty point', () => {
    for (const move of ['h2e2', ' H2E2 ', '7747', 7747]) {
      board.setBoard(startBoardFen)
      board.applyMove(move)
      expect([board.getPieceAt(h2e2.to), board.getPieceAt(h2e2.from)]).toEqual(['C', ''])
    }
    written()
    // The loop above has left h2 empty, and a5 is empty from the start; the other two aren't moves
    // at all.
    for (const move of ['h2e2', 'a5a6', 'x', null]) board.applyMove(move)
    expect(written()).toEqual([])
  })

  it('is seen from the side that the view is turned to', () => {
    board.setBoardViewFlip(true)
    // Turned round, the view's (0, 0) is the red rook's corner, (8, 9) in standard terms, while
    // the standard text stays as it was.
    expect([board.getPieceAt({ x: 0, y: 0 }), board.getBoard()[0][4], board.getStandardBoardPart()]).toEqual(['R', 'K', startBoardFen])
    expect([board.getPieceAt({ x: 9, y: 0 }), board.getPieceAt(null)]).toEqual(['', ''])
  })

  it('is written only when it is another one', () => {
    // A side to move after the pieces doesn't make another position, nor does setting the one that
    // the move has led to: these are the two repeats counted below.
    board.setBoard(`${startBoardFen} b`)
    board.applyMove('h2e2')
    board.setBoard(board.getStandardBoardPart())
    expect(written()).toEqual(['applyMove'])
    board.setBoard(board.getStandardBoardPart(), { force: true })
    board.setBoard(startBoardFen)
    expect(written()).toEqual(['setBoard', 'setBoard'])
    expect(board.getIpcStats()).toMatchObject({ dedupTotal: 2, dedupByType: { setBoard: 2 } })
  })
})

describe('the mark of the last move', () => {
  const lastMoves = () =>
    messages.splice(0).flatMap(({ log }) => {
      const entry = log.at(-1)
      return entry?.type === 'setInteractionOverlay' ? [entry.payload.lastMove] : []
    })

  it('is complete for the page at once, for the picture when the piece has landed', async () => {
    board.applyMove('h2e2', { animate: true })
    expect(inCheckpoint('setInteractionOverlay')).toMatchObject({ payload: { lastMove: h2e2 } })
    board.setInteractionOverlay(null, [], h2e2)
    expect(written()).toEqual(['applyMove'])
    // The piece is still on its way, so the picture is told only where it came from. After 200 ms
    // it gets both ends.
    board.setInteractionOverlay({ x: 0, y: 0 })
    await clock.advance(200)
    board.setInteractionOverlay({ x: 1, y: 0 })
    expect(lastMoves()).toEqual([{ ...h2e2, to: null }, h2e2])
  })

  it('never comes to a newer position', async () => {
    board.applyMove('h2e2', { animate: true })
    await clock.advance(100)
    board.setBoard(startBoardFen)
    expect(inCheckpoint('setInteractionOverlay')).toMatchObject({ payload: { lastMove: null } })
    written()
    await clock.advance(1000)
    // A turn writes the mark again if there is one, as the next test shows; here the turn is all
    // that is written.
    board.setBoardViewFlip(true)
    expect(written()).toEqual(['setBoardViewFlip'])
    expect(clock.pending).toBe(0)
  })

  it('turns with the view', () => {
    board.applyMove('h2e2', { animate: true })
    board.setBoardViewFlip(true)
    // Turning gives 8 − x and 9 − y, so (7, 7) becomes (1, 2). The mark has its end although the
    // clock hasn't moved: a turn doesn't wait for the landing.
    expect(lastMoves()).toEqual([{ from: { x: 1, y: 2 }, to: { x: 4, y: 2 } }])
  })
})

describe('overlays', () => {
  it('are written when they change, and again after the view has changed', () => {
    const badge = { at: { x: 1, y: 1 }, text: '优' }
    const draw = () => {
      board.setHighlights([{ x: 4, y: 4 }])
      board.setReviewOverlay({ badge })
      board.setTipsHalo({ x: 2, y: 2 })
    }
    const all = ['setHighlights', 'setReviewOverlay', 'setTipsHalo']
    draw()
    draw()
    expect(written()).toEqual(all)
    board.setReviewOverlay({ badge: { ...badge, at: { x: 1, y: 2 } } })
    expect(written()).toEqual(['setReviewOverlay'])
    // After each of these changes the highlights are gone from the checkpoint, and the same
    // drawing has to be written anew.
    for (const change of [() => board.setBoardViewFlip(true), () => board.setEditMode(true), () => board.setEditMode(false)]) {
      change()
      expect(inCheckpoint('setHighlights')).toMatchObject({ payload: { points: [] } })
      written()
      draw()
      expect(written()).toEqual(all)
    }
  })
})

describe('the messages', () => {
  it('carry the commands before them, so that one of them is enough for a whole update', () => {
    board.applyMove('h2e2', { animate: true })
    board.setTipsHalo({ x: 1, y: 1 })
    const { seq, log } = messages[1]
    expect(log.slice(-2).map((command) => [command.seq, command.type])).toEqual([[seq - 1, 'applyMove'], [seq, 'setTipsHalo']])
    // Each point differs from the one before, since a repeated one isn't written. A hundred
    // commands must not all stay in the log.
    for (let x = 0; x < 100; x++) board.setTipsHalo({ x, y: 0 })
    expect(messages.at(-1)?.log.length).toBeLessThan(50)
  })

  it('rebuild the editor, too', () => {
    board.setEditMode(true)
    board.setEditSelection({ ch: 'R' })
    expect(inCheckpoint('setEditSelection')).toMatchObject({ payload: { sel: { ch: 'R' } } })
    board.setEditMode(false)
    expect(inCheckpoint('setEditSelection')).toBeUndefined()
  })

  it('end with the board', () => {
    board.destroy()
    expect(messages.at(-1)?.checkpoint?.destroyed).toBe(true)
    written()
    board.setBoard(startBoardFen)
    expect(written()).toEqual([])
  })
})
