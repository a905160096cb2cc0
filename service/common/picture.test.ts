/*
 * Feeds `readPicture` two pictures of the app and a small GIF, whole and spoilt, and expects the
 * extension or the message that fits. The files are found from the working directory, so the tests
 * have to run in the project's root.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { readPicture } from './picture'

/**
 * Calls everything a JPEG unless told otherwise, so the PNG and the GIF arrive under a wrong name.
 */
const address = (data: Buffer, kind = 'jpeg') => `data:image/${kind};base64,${data.toString('base64')}`
const photo = readFileSync('public/static/invite-banner.jpg')
const drawing = readFileSync('public/static/brand/logo.png')
const dot = Buffer.from('R0lGODlhAQABAIAAAP///wAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw==', 'base64')

it('goes by what a picture is, not by what it is called', () => {
  const kinds = [photo, drawing, dot].map((data) => readPicture(address(data)).extension)
  expect(kinds).toEqual(['jpg', 'png', 'gif'])
  // Phones put more behind the pixels.
  expect(readPicture(address(Buffer.concat([photo, Buffer.from('more')]))).extension).toBe('jpg')
})

it('refuses everything else', () => {
  const huge = Buffer.from(drawing)
  // A PNG keeps its width in bytes 16 to 19. At 100,000, a height above 500 already exceeds the 50
  // million pixels.
  huge.writeUInt32BE(100_000, 16)
  const cases: [unknown, string][] = [
    [undefined, '只能'], ['hello', '只能'], [address(photo, 'svg+xml'), '只能'], [`data:text/html;base64,${photo.toString('base64')}`, '只能'],
    ['data:image/png;base64,', '损坏'], [address(Buffer.from('<script>alert(1)</script>')), '损坏'],
    ...[photo, drawing, dot].map((data): [string, string] => [address(data.subarray(0, Math.floor(data.length / 2))), '损坏']),
    [address(huge), '尺寸'], [address(Buffer.alloc(5 * 1024 * 1024)), '2 MB'],
  ]
  for (const [picture, reason] of cases) expect(() => readPicture(picture), String(picture).slice(0, 40)).toThrow(reason)
})
