import { expect, it } from 'vitest'
import { decideWoodConfirm, woodConfirm, woodConfirmState } from './wood-confirm'

it('answers a question with no when a newer one takes its place', async () => {
  const first = woodConfirm({ message: '认输？', confirmText: '认输', hideCancel: true })
  const second = woodConfirm({ message: '求和？' })
  expect(await first).toBe(false)
  expect(woodConfirmState).toMatchObject({ show: true, message: '求和？', confirmText: '确定', hideCancel: false })
  decideWoodConfirm(true)
  expect([await second, woodConfirmState.show]).toEqual([true, false])
})
