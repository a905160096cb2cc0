/*
 * Plays endings through useEndingPractice on a move tree and an analysis, while dialogs, tracking,
 * the engine connection and the reporting of wins are replaced by stubs. Each test opens its own
 * practice inside an effect scope, brings the board to an end and lets the fake clock run, because
 * a result appears only after a delay. What is compared is the result, the tips, the stored
 * progress and the wins that were reported.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { useAnalysis } from '@/components/tree/analysis'
import { useMoveTree } from '@/components/tree/move-tree'
import { itemKeys, removeItem } from '@/kit/storage'
import { findCatalogEntry } from '@/rules/endings/catalog'
import { parsePosition } from '@/rules/position'
import { useEndingPractice } from './practice'

/**
 * Vitest lifts vi.mock above the imports, so the array that a mock factory pushes to has to be
 * hoisted along with it.
 */
const reports = vi.hoisted(() => [] as unknown[])
vi.mock('@/kit/dialogs', () => ({ toast: () => {} }))
vi.mock('@/utils/usage/track', () => ({ trackEvent: () => {} }))
vi.mock('@/wiring', () => ({
  connectionManager: { isReady: () => false, isEntered: () => false },
  ensureSocketConnected: async () => {},
  engineService: { getData: async () => ({ errno: 0, message: '', data: null }), stopHighData: async () => {}, onAnalyseAnalyseData: () => () => {} },
}))
vi.mock('@/page-services', () => ({ endingProgress: { reportCatalogPass: async (...win: unknown[]) => void reports.push(win) } }))

let scope: EffectScope
beforeEach(() => {
  vi.useFakeTimers()
  // Progress is read from storage when a practice is set up; wins left by an earlier test would
  // spoil the counts.
  for (const key of itemKeys()) removeItem(key)
  reports.length = 0
  scope = effectScope()
})
afterEach(() => {
  // Disposing the scope cancels a result that is still waiting for its delay.
  scope.stop()
  vi.useRealTimers()
})

const pawn = findCatalogEntry('p-vs-k')!
/**
 * Five plies, of which red makes the first, third and fifth, hence 3 moves in the result. The last
 * one leaves black to move without a legal move, which counts as a win for red.
 */
const solution = ['g8f8', 'd9d8', 'f8e8', 'd8d9', 'e0e1']

function open() {
  const tips: string[] = []
  const opened = scope.run(() => {
    const game = useMoveTree()
    const analysis = useAnalysis(game)
    return { game, analysis, practice: useEndingPractice(game, analysis, { showGameTip: (kind) => void tips.push(kind) }, () => {}) }
  })
  if (!opened) throw new Error('no scope')
  const { game, analysis, practice } = opened
  const play = (moves: readonly string[]) => {
    for (const move of moves) game.tree.applyStep(move)
    // As long as the settle delay in practice.ts. With an empty list, play only lets this time
    // pass.
    vi.advanceTimersByTime(1200)
    return practice.settle
  }
  return { game, analysis, practice, tips, play }
}

it('settles an attempt once, and counts the next one that ends in the same way', () => {
  const { game, practice, tips, play } = open()
  practice.start(pawn, 5)
  // Index 5 is turned into position 0 by start, and the win is later reported with that 0.
  expect([practice.attempt?.fenIndex, practice.roundText, practice.bestText]).toEqual([0, '第 1 回合', '库最优 3 步杀'])
  practice.toggleHint()
  expect(play(solution)).toEqual({ win: true, title: '单兵擒王', line1: '困毙取胜，用了 3 回合', line2: '库最优 3 步杀 · 用了 1 次提示' })
  practice.settle = null
  // Stepping back and forth reaches the same final position again. Its key is already remembered,
  // so there is no second tip, win or result.
  game.tree.prev()
  game.tree.next()
  expect([play([]), tips, practice.progress['p-vs-k']?.wins]).toEqual([null, ['gameStalemate'], 1])

  practice.again()
  // A new start forgets the ends already told and the hints used, so the same final position
  // counts again and the hint text is gone.
  expect(play(solution)?.line2).toBe('库最优 3 步杀')
  expect([tips.length, practice.progress['p-vs-k']?.wins, reports]).toEqual([2, 2, [['p-vs-k', 3, 0], ['p-vs-k', 3, 0]]])
})

it('tells a lost attempt from a won one, and lets go of one that was left', () => {
  const { game, practice, tips, play } = open()
  practice.start(findCatalogEntry('rp-vs-r')!, 0)
  // The general can't leave the file, and the chariot mates him there.
  game.tree.start(parsePosition('4k4/9/9/9/9/9/9/9/r8/2r1K4 w'))
  // Red is to move and mated, so the attempt is lost and no win is stored. No ply was made, yet
  // the count is never shown below 1.
  expect([play([]), practice.progress]).toEqual([expect.objectContaining({ win: false, line1: '被绝杀，共 1 回合' }), {}])
  // Its name stays, whatever was taken.
  expect(practice.typeText).toContain(practice.attempt?.entry.name)
  practice.leave()
  expect(practice.settle).toBeNull()
  game.tree.start(parsePosition('3k5/9/9/9/9/9/9/9/9/4K4 w'))
  // Black has no legal move here either, but without an attempt only the tip is given and no
  // result follows.
  game.tree.start(parsePosition('3k5/R8/9/9/9/9/9/9/9/4K4 b'))
  expect([play([]), tips]).toEqual([null, ['gameCheckmate', 'gameStalemate']])
})

it('tells how to win as long as the ending database sees a win', () => {
  const { game, analysis, practice } = open()
  practice.start(pawn, 0)
  const helpsAfter = (resultText: string) => {
    // The row is written straight into the current node, so the revision is raised by hand to make
    // the computed tip look again.
    analysis.session.currentNode()!.chessdbDetail = [{ step4: '', moveCn: '', resultText, sha: 0 }]
    analysis.revision++
    return practice.tip === pawn.tip
  }
  game.tree.applyStep('g8f8')
  // Black is to move: each of his rows has to be a loss for red's win to stand, so a single draw
  // ends it.
  expect([helpsAfter('黑负'), helpsAfter('黑和')]).toEqual([true, false])
  game.tree.applyStep('d9d8')
  // No rows exist for the new position yet, so the verdict from before the move is kept.
  expect(practice.tip).not.toBe(pawn.tip)
  // Now red is to move, and one winning row is enough.
  expect([helpsAfter('红和'), helpsAfter('红胜')]).toEqual([false, true])
})
