/*
 * Runs the service over a small built app in a temporary folder and asks it for files by HTTP. The
 * files are written before the service starts, and the tests share both without changing either.
 * They look at packing and caching, at the way back to the first page, at ranges, and at names
 * that must not be served. The folder goes once the service has closed.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startService, type TestService } from '../testing/start'

let service: TestService
const folder = mkdtempSync(path.join(tmpdir(), 'files-'))
/**
 * 19 characters 500 times are 9500 bytes, well over the 1000 from which texts are packed.
 */
const script = 'export const x = 1\n'.repeat(500)

beforeAll(async () => {
  mkdirSync(path.join(folder, 'dist/assets'), { recursive: true })
  writeFileSync(path.join(folder, 'secret.txt'), 'secret')
  writeFileSync(path.join(folder, 'dist/.sources'), 'secret')
  writeFileSync(path.join(folder, 'dist/index.html'), '<!doctype html>')
  // The eight characters after the first hyphen, with a hyphen among them, make the name count as
  // unchanging.
  writeFileSync(path.join(folder, 'dist/assets/index-B1x_-9aZ.js'), script)
  writeFileSync(path.join(folder, 'dist/sound.mp3'), '0123456789')
  service = await startService({ appDist: path.join(folder, 'dist') })
})
afterAll(async () => {
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

const get = (name: string, headers: Record<string, string> = {}) => fetch(service.url + name, { headers })

it('sends the built app small, and only once', async () => {
  const page = await get('/')
  expect([await page.text(), page.headers.get('cache-control')]).toEqual(['<!doctype html>', 'no-cache'])
  expect((await get('/', { 'If-None-Match': page.headers.get('etag')! })).status).toBe(304)

  for (const encoding of ['br', 'gzip']) {
    const packed = await get('/assets/index-B1x_-9aZ.js', { 'Accept-Encoding': encoding })
    expect(packed.headers.get('content-encoding')).toBe(encoding)
    expect(Number(packed.headers.get('content-length'))).toBeLessThan(200)
    expect(packed.headers.get('cache-control')).toContain('immutable')
    // fetch has unpacked the body by now, while the length above is that of the packed bytes.
    expect(await packed.text()).toBe(script)
  }
  expect((await get('/sound.mp3')).headers.get('cache-control')).toContain('stale-while-revalidate')
})

it('takes who opens an unknown address to the first page', async () => {
  // fetch follows the redirect, so the address it ends at is the first page's. Without text/html
  // in Accept the answer would stay 404.
  const lost = await get('/pages/tabs/mine', { Accept: 'text/html,*/*;q=0.8' })
  expect([lost.url, await lost.text()]).toEqual([`${service.url}/`, '<!doctype html>'])
})

it('sends parts of media', async () => {
  // The sound has ten bytes, 0 to 9: "-2" starts at 10 - 2 = 8, and "5-99" ends at 9. A start at
  // 10 is past the end.
  const parts: [range: string, status: number, body: string, range: string | null][] = [
    ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
    ['bytes=7-', 206, '789', 'bytes 7-9/10'],
    ['bytes=-2', 206, '89', 'bytes 8-9/10'],
    ['bytes=5-99', 206, '56789', 'bytes 5-9/10'],
    ['bytes=10-', 416, '', 'bytes */10'],
    ['bytes=1-2,4-5', 200, '0123456789', null],
  ]
  for (const [range, status, body, contentRange] of parts) {
    const reply = await get('/sound.mp3', { Range: range })
    expect([reply.status, await reply.text(), reply.headers.get('content-range')], range).toEqual([status, body, contentRange])
  }
})

it('stays inside its folder', async () => {
  // No text/html is asked for here, so a 404 isn't turned into a redirect. An encoded slash gets
  // through fetch as it is, where a plain "/../" would be resolved before sending.
  for (const name of ['/..%2fsecret.txt', '/%2e%2e/secret.txt', '/.sources', '/assets', '/x%00', '/%zz', '/media/..%2fservice.db']) {
    expect((await get(name)).status, name).toBe(404)
  }
})
