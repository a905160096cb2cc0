/*
 * Plays with one small forked game through the composables that share its move tree: the branch
 * question, the automatic play and the navigation menu. None of them talks to another about where
 * the game stands; they read it from the tree's state, so a step by one shows in all. Each test
 * opens a fresh game in its own effect scope, and places() tells node, step and last step of the
 * line on screen.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'
import { startPosition } from '@/rules/position'
import { buildTreeFromServerMoves } from '@/rules/tree/build-tree'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { useAutoPlay } from './auto-play'
import { useBranchChoice } from './branch-choice'
import { useMoveTree } from './move-tree'
import { useTreeNavigation } from './navigation'

const toasts = vi.hoisted((): string[] => [])
vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => toasts.push(text) }))

let scope: EffectScope

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
})
afterEach(() => {
  // Disposes watchers and tickers while the fake timers they were made with still stand.
  scope.stop()
  vi.useRealTimers()
})

/** 炮二平五, then 马８进７ 马二进三 or 马２进３. */
function open() {
  const ended = vi.fn()
  const opened = scope.run(() => {
    const game = useMoveTree()
    return { game, branch: useBranchChoice(game), auto: useAutoPlay(game, ended) }
  })
  if (!opened) throw new Error('no scope')
  const { game } = opened
  expect([game.position, game.mover]).toEqual(['', null])
  // Each move has its own number and then its parent's: 2 and 4 both follow 1, and 3 follows 2. So
  // the line by the first branch has 3 steps and the one by the second has 2.
  game.tree.loadTree(buildTreeFromServerMoves('7747 1 0 0 7062 2 1 1 7967 3 2 2 1022 4 1 1', [], startPosition))
  return { ...opened, ended, places: () => [game.state.currentNodeId, game.state.stepIndex, game.state.maxStep] }
}

it('asks for the way on at a fork, with the numbers that the board shows', async () => {
  const { branch, game, places } = open()
  expect([branch.tryNext(), branch.visible, branch.arrows]).toEqual([true, false, [
    { from: { x: 7, y: 0 }, to: { x: 6, y: 2 }, color: '#00aa00', label: '1' },
    { from: { x: 1, y: 0 }, to: { x: 2, y: 2 }, color: '#00aa00', label: '2' },
  ]])
  const tip = { from: { x: 0, y: 0 }, to: { x: 0, y: 1 }, color: '#333333', label: '先' }
  expect(branch.arrowsWith([tip])).toEqual([...branch.arrows, tip])
  // At the fork tryNext doesn't move but asks, and asking twice changes nothing.
  expect([branch.tryNext(), branch.tryNext(), branch.visible, places()]).toEqual([false, false, true, [1, 1, 3]])
  expect(branch.arrowsWith([tip])).toEqual(branch.arrows)
  branch.choose(1)
  // At the end of a line tryNext fails too, yet without options no question shows.
  expect([branch.visible, branch.arrows, places(), branch.tryNext(), branch.visible]).toEqual([false, [], [4, 2, 2], false, false])

  game.tree.prev()
  branch.tryNext()
  game.play({ from: { x: 0, y: 0 }, to: { x: 0, y: 1 } })
  // The watcher that drops the question runs with the next flush, not within play.
  await nextTick()
  expect([branch.visible, game.state.changed]).toEqual([false, true])
})

it('deletes the branch that was asked about, or none', async () => {
  const { branch, game, places } = open()
  branch.tryNext()
  branch.tryNext()
  const removal = branch.remove(0)
  expect(modalState.content).toBe('该分支及其后续变着将被删除，确定吗？')
  resolveModal(true)
  await removal
  // Nodes 2 and 3 are gone. One way is left, so there is no fork, and the line now ends at step 2.
  expect([branch.visible, branch.options, places(), toasts]).toEqual([false, [], [1, 1, 2], []])

  const late = branch.remove(0)
  // The game moves on while the dialog is open. The confirmed removal finds another current node
  // than the one it was asked for and deletes nothing.
  game.tree.next()
  resolveModal(true)
  await late
  expect([places(), toasts]).toEqual([[4, 2, 2], ['该分支不能删除']])
})

it('plays by itself up to a fork, and from there to the end', () => {
  const { auto, branch, ended, places } = open()
  expect(auto.start()).toBe(true)
  vi.advanceTimersByTime(1000)
  expect([auto.playing, places()]).toEqual([true, [1, 1, 3]])
  vi.advanceTimersByTime(1000)
  // The second tick can't advance at the fork, so play stops and onEnd hears of it once. It steps
  // by the tree itself, not by tryNext, so nobody is asked.
  expect([auto.playing, places(), ended.mock.calls.length, branch.visible]).toEqual([false, [1, 1, 3], 1, false])
  branch.choose(0)
  auto.start()
  vi.advanceTimersByTime(1000)
  expect([places(), auto.start()]).toEqual([[3, 3, 3], false])
  // A start at the end of the line clears the old ticker and begins no new one.
  expect(vi.getTimerCount()).toBe(0)
})

it('goes to the ends of a game and from fork to fork, where it asks for the way on', async () => {
  const { auto, branch, game, places } = open()
  const navigation = scope.run(() => useTreeNavigation(game, branch, auto))
  const enabled = () => navigation?.items.flatMap(({ label, disabled }) => (disabled ? [] : [label])).join(' ')
  const select = (wanted: string) => {
    // Opened before each choice, so the first value returned tells whether the item closed the
    // menu.
    if (navigation) navigation.open = true
    navigation?.items.find(({ label }) => label === wanted)?.run()
    return [navigation?.open, branch.visible, ...places()]
  }
  expect(enabled()).toBe('播放 终局 下一变')
  // The end is that of the line by the first branch, and the menu stays open.
  expect(select('终局')).toEqual([true, false, 3, 3, 3])
  expect(enabled()).toBe('开局 上一变')
  expect(select('上一变')).toEqual([false, true, 1, 1, 3])
  await nextTick()
  // The question was put for the very position that the jump led to, so the watcher leaves it
  // standing.
  expect(branch.visible).toBe(true)
  expect([select('播放'), auto.playing]).toEqual([[false, true, 1, 1, 3], true])
  // Going back to the start also ends the play that was running.
  expect([select('开局'), auto.playing]).toEqual([[true, false, 0, 0, 3], false])
})
