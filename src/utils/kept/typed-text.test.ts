/*
 * Checks when typed text is kept for its user; each call of intro stands for a page opened anew.
 */
import { expect, it } from 'vitest'
import { writeItem } from '@/kit/storage'
import { typedText } from './typed-text'

it('keeps what somebody has typed for him alone, and not what stood there before', () => {
  writeItem('userinfo', { uid: 7 })
  let saved = '旧'
  const intro = () => typedText('intro', () => saved)
  // Equal to the original, so it isn't stored and can't come back once the original has changed.
  intro().value = saved
  saved = '新'
  expect(intro().value).toBe('')
  const field = intro()
  field.value = '我的'
  expect(intro().value).toBe('我的')

  writeItem('userinfo', { uid: 8 })
  // An answer to what 7 has sent comes late.
  field.value = ''
  expect(intro().value).toBe('')
  writeItem('userinfo', { uid: 7 })
  // The field belongs to 7, so emptying it under 8 changed nothing in storage.
  expect(intro().value).toBe('我的')
})
