/*
 * Checks which addresses the avatar filter turns into an empty string, and that a real address
 * comes back trimmed but otherwise unchanged.
 */
import { expect, it } from 'vitest'
import { sanitizeAvatarUrl } from './avatar'

it('takes placeholder addresses for no avatar', () => {
  const none = ['', null, ' null ', '12345', 'https://a.cn/x/null', 'http://a.cn/images/3/2024/05/a.png', 'images/rorazuv_iverad/a.png', '/images/3/2024/05/a.png']
  expect(none.map(sanitizeAvatarUrl)).toEqual(none.map(() => ''))
  expect(sanitizeAvatarUrl(' https://a.cn/media/u/1.png ')).toBe('https://a.cn/media/u/1.png')
})
