/*
 * Fails when the stored icons.css differs from what `stylesheet` makes now, until it is written
 * again.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { stylesheet } from './stylesheet'

it('has written the stylesheet of the app', () => {
  const written = readFileSync(new URL('../../src/app/icons.css', import.meta.url), 'utf8')
  expect(written === stylesheet(), 'run: npx tsx tools/icons/main.ts').toBe(true)
})
