/*
 * Compares `md5` with Node's own digest over texts that reach its edge cases.
 */
import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { md5 } from './md5'

it('digests texts of every length around a block, and what UTF-8 writes in one to four bytes', () => {
  expect(md5('abc')).toBe('900150983cd24fb0d6963f7d28e17f72')
  // Lengths 0 to 129 pass 55 to 56 and 119 to 120, where the padding needs another block.
  const texts = [...Array.from({ length: 130 }, (_, n) => 'x'.repeat(n)), 'é将军🀄', '\ud800', 'i=23&op=getText'.repeat(99)]
  for (const text of texts) expect(md5(text)).toBe(createHash('md5').update(text, 'utf8').digest('hex'))
})
