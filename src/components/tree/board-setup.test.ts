/*
 * Drives useBoardSetup without a page: by hand through edit and the done button, and by text
 * through submitFen and pickCollected. The first test holds the check open to see what a late
 * result does. The second looks at which texts reach take and which end in a toast.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { parsePosition } from '@/rules/position'
import { useBoardSetup } from './board-setup'

const toast = vi.hoisted(() => vi.fn())
vi.mock('@/kit/dialogs', () => ({ toast }))
vi.mock('@/page-services', () => ({ boardRecognition: { confirm: () => {} } }))
vi.mock('@/wiring', () => ({ soundPlayer: {} }))

const unreadable = { written: 'no position', collected: 'no position any more' }

it('begins with a position that was checked, seen as in the editor, unless the user has gone back meanwhile', async () => {
  const position = parsePosition('3k5/9/9/9/9/9/9/9/4R4/4K4 w')
  const turned = ref(false)
  const begin = vi.fn()
  // Keeps the resolver of each check, so the test decides when the result comes.
  const checks: ((fault: string | null) => void)[] = []
  const setup = useBoardSetup(turned, { begin, take: () => {}, unreadable, check: () => new Promise((resolve) => void checks.push(resolve)) })
  const finish = async (isHeldBack: boolean) => {
    setup.edit(position, true)
    setup.board.buttons.done.run()
    // The first back key closes the editor, the second finds nothing to close.
    if (isHeldBack) expect([setup.holdsBack(), setup.holdsBack()]).toEqual([true, false])
    checks.pop()?.(null)
    // The result needs some microtask turns to reach the callback.
    await Promise.resolve()
    await Promise.resolve()
    return [begin.mock.calls, turned.value, setup.editing.value]
  }
  // The late result finds the editor closed, so begin isn't called and the board isn't turned.
  expect(await finish(true)).toEqual([[], false, false])
  expect(await finish(false)).toEqual([[[position]], true, false])
})

it('refuses where it is written what is no position, or can’t come about', () => {
  const take = vi.fn()
  const setup = useBoardSetup(ref(false), { begin: () => {}, take, unreadable })
  const write = (text: string) => {
    // Opened before each try, so that true afterwards means refused.
    setup.fenOpen.value = true
    setup.submitFen(text)
    return [setup.fenOpen.value, toast.mock.lastCall?.[0]]
  }
  expect(write('nonsense')).toEqual([true, 'no position'])
  expect(write('4k4/9/9/9/9/9/9/9/9/4K4 w')).toEqual([true, 'FEN 校验失败：将帅照面'])
  // The rook on x 3 looks straight at the black king. With red to move that is refused; with black
  // to move, below, it is a plain check and is taken.
  expect(write('3k5/9/9/9/9/9/9/9/3R5/4K4 w')).toEqual([true, '开局不能将'])
  expect(take).not.toHaveBeenCalled()
  expect(write('3k5/9/9/9/9/9/9/9/3R5/4K4 b')[0]).toBe(false)
  setup.pickCollected('nonsense', true)
  // A flip that is given, even false, selects the wording for collected positions. Written ones
  // pass undefined on to take.
  expect([take.mock.calls, toast.mock.lastCall?.[0]]).toEqual([[[parsePosition('3k5/9/9/9/9/9/9/9/3R5/4K4 b'), undefined]], 'no position any more'])
})
