/*
 * Drives one controller through play, browsing, removal and colour swapping, and checks what it
 * reports. Before each test a fresh tree gets a spy on its state; some groups then load a record
 * into it. Moves go in through `play` as coordinates, and `line` reads the current branch back in
 * Chinese notation. Records hold four fields a node: the move in digits (h2e2 is 7747), id, parent
 * and depth.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { startBoardFen } from '../fen'
import { formatIccsMove, parseIccsMove } from '../move-text'
import { parsePosition, startPosition } from '../position'
import { buildTreeFromServerMoves, readSavedTree } from './build-tree'
import { MoveTreeController, type MoveTreeState } from './move-tree-controller'

let tree: MoveTreeController
const onState = vi.fn<(state: MoveTreeState) => void>()

beforeEach(() => {
  tree = new MoveTreeController()
  onState.mockReset()
  tree.onStateChange(onState)
})

/**
 * Gives one answer for each move, in order; a refused move doesn't stop the ones after it.
 */
function play(...moves: string[]): boolean[] {
  return moves.map((move) => {
    return tree.tryUserMove(parseIccsMove(move)!)
  })
}

/**
 * The star marks the move that led to the current position, so a line without one stands at the
 * root.
 */
function line(): string {
  return tree.moveListItems().map(({ moveCn, isActive }) => moveCn + (isActive ? '*' : '')).join(' ')
}

describe('playing', () => {
  it('refuses everything before it is started', () => {
    tree.applyStep('h2e2')
    expect([...play('h2e2'), tree.swapColors(), tree.regret(), tree.prev(), tree.next().advanced]).toEqual(Array(5).fill(false))
    expect(tree.getState()).toMatchObject({ ready: false, stepIndex: 0, maxStep: 0, branchCount: 0, position: startPosition })
  })

  it('plays legal moves of the side to move', () => {
    tree.start()
    expect(tree.getState()).toMatchObject({ position: startPosition, lastMove: null })
    expect([tree.hasMoves(), tree.isStandardStart()]).toEqual([false, true])
    // Red begins, so h9g7 is refused at first, and h2e3 is no cannon move. After h2e2 the same
    // h9g7 is legal.
    expect(play('h9g7', 'h2e3', 'h2e2', 'h9g7')).toEqual([false, false, true, true])
    expect(onState).toHaveBeenLastCalledWith({
      ready: true,
      position: parsePosition('rnbakab1r/9/1c4nc1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w'),
      lastMove: parseIccsMove('h9g7'),
      currentNodeId: 2,
      currentBranchIndex: 0,
      stepIndex: 2,
      maxStep: 2,
      branchCount: 0,
      note: '',
      changed: true,
    })
    expect(line()).toBe('炮二平五 马８进７*')
    tree.applyStep('nonsense')
    expect(tree.getState().maxStep).toBe(2)
    tree.destroy()
    play('h0g2')
    // One call each for `start`, h2e2 and h9g7: the unreadable step returns before it emits, and
    // h0g2 comes after the handlers are dropped.
    expect(onState).toHaveBeenCalledTimes(3)
  })

  it('keeps the line it leaves and finds it again', () => {
    tree.start()
    play('h2e2', 'h9g7')
    tree.jumpTo(1)
    play('b9c7')
    expect(line()).toBe('炮二平五 马２进３*')
    tree.prev()
    expect(tree.next()).toEqual({
      advanced: false,
      options: [{ childIdx: 0, moveCn: '马８进７', step: '7062' }, { childIdx: 1, moveCn: '马２进３', step: '1022' }],
    })
    play('h9g7')
    expect(line()).toBe('炮二平五 马８进７*')
    // The root and three moves: playing h9g7 again went to node 2 instead of adding another.
    expect(tree.getNodes()).toHaveLength(4)
  })
})

describe('browsing', () => {
  // The spy is already on, so it sees this load too. The text says black begins, but 7747 moves a
  // red cannon.
  beforeEach(() => {
    // 炮二平五 马８进７ 炮五进四, or 炮二平五 马２进３
    tree.loadTree(readSavedTree({ fen: `${startBoardFen} b`, moves: '7747 1 0 0 7062 2 1 1 4743 3 2 2 1022 4 1 1', notes: { 2: '正' } }))
  })

  it('takes the first mover from the first move', () => {
    expect([tree.firstPosition().side, tree.moveListItems()[0].side]).toEqual(['red', 'r'])
    // With no move to judge by, the side given with the position stands.
    tree.start(parsePosition(`${startBoardFen} b`))
    expect(tree.firstPosition().side).toBe('black')
  })

  it('changes position and last move together, forward and back', () => {
    // `splice(0)` empties the recorded calls while reading them. The search in row 7 starts at
    // column 2 to pass over the cannon on column 1, and finds the other on 7 before h2e2 and on 4
    // after it.
    const seen = () => onState.mock.calls.splice(0).map(([{ position, lastMove }]) => [position.board[7].indexOf('C', 2), formatIccsMove(lastMove?.from, lastMove?.to)])
    onState.mockClear()
    tree.next()
    tree.advanceToChild(0)
    expect(tree.currentNote()).toBe('正')
    tree.prev()
    tree.prev()
    expect(seen()).toEqual([[4, 'h2e2'], [4, 'h9g7'], [4, 'h2e2'], [7, '']])
  })

  it('finds a node on another line, and says how each position came', () => {
    const arrivals: string[] = []
    tree.onArrival((arrival) => arrivals.push(arrival))
    tree.jumpTo(2, 4)
    // Node 4 is on screen already, so this jump brings no arrival.
    tree.jumpTo(2, 4)
    expect([tree.currentNodeId(), line()]).toEqual([4, '炮二平五 马２进３*'])
    play('h0g2')
    tree.setNote('妙', 1)
    tree.prev()
    // 'first' takes 0-1 by first children, although 0-2-3 is longer.
    tree.loadTree(buildTreeFromServerMoves('7747 1 0 0 1747 2 0 0 7062 3 2 1', [], startPosition), 'first')
    expect([arrivals, line()]).toEqual([['step', 'move', 'step', 'load'], '炮二平五'])
  })

  it('jumps to steps and to forks', () => {
    const steps = [2.6, 2.6, 'x', 99].map((step) => {
      tree.jumpTo(step)
      return tree.getState().stepIndex
    })
    // 2.6 rounds to 3, a text that is no number counts as 0, and 99 stops at the last step.
    expect(steps).toEqual([3, 3, 0, 3])
    // Nothing lies ahead of step 3. Going back, node 2 has one child, so the fork is node 1 with
    // two.
    expect([tree.canBranchNext(), tree.canBranchPrev(), tree.branchPrev(), tree.getState().stepIndex]).toEqual([false, true, true, 1])
    tree.advanceToChild(1)
    expect(line()).toBe('炮二平五 马２进３*')
  })
})

describe('removing', () => {
  beforeEach(() => {
    // 0-1-2-3, 0-1-4 and 0-5-6
    tree.loadTree(buildTreeFromServerMoves('7747 1 0 0 7062 2 1 1 7967 3 2 2 1022 4 1 1 1747 5 0 0 7062 6 5 1', [], startPosition))
  })

  it('takes a move back to its parent, whatever line is left there', () => {
    tree.advanceToChild(0)
    tree.advanceToChild(1)
    // The items are evaluated in order, so the two ids are those before and after the move is
    // taken back.
    expect([tree.currentNodeId(), tree.regret(), tree.currentNodeId()]).toEqual([4, true, 1])
    expect(tree.currentBranchIds()).toEqual([0, 1, 2, 3])
  })

  it('deletes a continuation and stays where it is', () => {
    tree.advanceToChild(1)
    expect([tree.deleteChild(0), tree.currentNodeId(), tree.deleteChild(0)]).toEqual([true, 5, false])
    // The 7 is the chessid. Node 6 would have been written as 7062 6 5 1.
    expect(tree.buildSavePayload(7).moves).not.toContain(' 6 ')
  })
})

describe('swapColors', () => {
  it('turns every move of a record that was entered for the wrong side', () => {
    tree.start()
    play('h2e2', 'h9g7')
    expect(tree.swapColors()).toBe(true)
    expect([line(), tree.firstPosition().side, tree.getState().stepIndex]).toEqual(['炮２平５ 马八进七', 'black', 0])
    // A point (x, y) turns to (8 - x, 9 - y), so 7747 becomes 1242 and 7062 becomes 1927. The
    // piece that makes 1242 is black, hence the b.
    expect(tree.buildSavePayload()).toMatchObject({ fen: `${startBoardFen} b`, moves: ' 1242 1 0 0 1927 2 1 1' })
  })

  it('changes nothing when a turned move has no piece to make it', () => {
    tree.loadTree(buildTreeFromServerMoves('0908 1 0 0', [], parsePosition('4k4/9/9/9/9/9/9/9/9/R3K4 w')))
    // 0908 turns to 8081, and (8, 0) is empty here. Turned steps are written only after all have
    // found a piece, so the old one stays.
    expect([tree.swapColors(), tree.getNodes()[1].step]).toEqual([false, '0908'])
  })
})
