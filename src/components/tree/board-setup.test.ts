import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import type { PositionCheck } from '@/board/edited-position'
import { useBoardSetup } from './board-setup'

vi.mock('@/kit/dialogs', () => ({ toast: () => {} }))
vi.mock('@/wiring', () => ({ boardRecognition: { confirm: () => {} }, soundPlayer: {} }))

it('begins with a position that was checked, seen as in the editor, unless the user has gone back meanwhile', async () => {
  const fen = '3k5/9/9/9/9/9/9/9/4R4/4K4 w'
  const turned = ref(false)
  const begin = vi.fn()
  const checks: ((result: PositionCheck) => void)[] = []
  const setup = useBoardSetup(turned, { begin, take: () => true, check: () => new Promise((resolve) => void checks.push(resolve)) })
  const finish = async (isHeldBack: boolean) => {
    setup.edit(fen, true)
    setup.board.buttons.done.run()
    if (isHeldBack) expect([setup.holdsBack(), setup.holdsBack()]).toEqual([true, false])
    checks.pop()?.({ ok: true, fen })
    await Promise.resolve()
    await Promise.resolve()
    return [begin.mock.calls, turned.value, setup.editing.value]
  }
  expect(await finish(true)).toEqual([[], false, false])
  expect(await finish(false)).toEqual([[[fen]], true, false])
})
