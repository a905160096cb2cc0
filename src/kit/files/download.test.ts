/*
 * Runs `download` against a stubbed `fetch` that serves slices of a ten-letter text, then compares
 * how it ended, what was kept and which ranges were asked for. Each answer serves one request. The
 * clock runs delays up to 1000 ms as microtasks and never fires longer ones, so the 30-second
 * timeout can't end a test.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { Clock } from '@/core/clock'
import { download } from './download'

afterEach(() => vi.unstubAllGlobals())

const film = 'abcdefghij'
/** Nobody waits. */
const clock: Clock = { now: () => 0, after: (ms, fn) => (ms > 1000 ? () => {} : (queueMicrotask(fn), () => {})) }

interface Answer {
  status?: number
  tag?: string
  type?: string
  /** Where the connection breaks off. */
  until?: number
}

/** A server that gives these answers, one after another; what it was asked for comes first in what happened. */
async function fetchFrom(answers: Answer[], isFull = false) {
  const asked: string[] = []
  let kept = ''
  vi.stubGlobal('fetch', async (_url: string, { headers }: { headers?: { Range: string } }) => {
    asked.push(headers?.Range ?? 'all')
    // Once the answers are used up, a request breaks off without a byte.
    const { status, tag = '"1"', type = 'video/mp4', until = film.length } = answers.shift() ?? { until: 0 }
    const from = Number(/\d+/.exec(headers?.Range ?? '')?.[0] ?? 0)
    const body = new ReadableStream<Uint8Array>({
      start(stream) {
        if (until > from) stream.enqueue(new TextEncoder().encode(film.slice(from, until)))
        if (until >= film.length) stream.close()
      },
      // Called only after the queued piece has been read; an error raised in `start` would discard
      // that piece.
      pull: (stream) => stream.error(new Error('gone')),
    })
    const sent = { ETag: tag, 'Content-Type': type, 'Content-Length': String(film.length - from) }
    return new Response(body, { status: status ?? (headers ? 206 : 200), headers: sent })
  })
  const end = await download('/film', {
    async write(piece, at) {
      if (isFull) throw new Error('full')
      // Cutting at `at` lets a new start from 0 replace what was kept.
      kept = kept.slice(0, at) + new TextDecoder().decode(piece)
    },
    retries: 2, timeout: 30_000, signal: new AbortController().signal, clock,
  })
  return [end, kept, ...asked]
}

it('goes on after a break with what is missing, and begins anew when the file is another one', async () => {
  expect(await fetchFrom([{ until: 4 }, { until: 6 }, {}])).toEqual(['done', film, 'all', 'bytes=4-', 'bytes=6-'])
  // The second answer is a 206 with another tag: its bytes are not kept, and the third request
  // asks for everything.
  expect(await fetchFrom([{ until: 4 }, { tag: '"2"' }, { tag: '"2"' }])).toEqual(['done', film, 'all', 'bytes=4-', 'all'])
})

it('takes nothing for the file but the file, and says when there is no room for it', async () => {
  expect(await fetchFrom([{ status: 404 }])).toEqual(['failed', '', 'all'])
  expect(await fetchFrom([{ type: 'text/html; charset=utf-8' }])).toEqual(['failed', '', 'all'])
  // The first request brings "abcd"; the three after it find no answer left and bring nothing.
  expect(await fetchFrom([{ until: 4 }])).toEqual(['failed', 'abcd', 'all', 'bytes=4-', 'bytes=4-', 'bytes=4-'])
  expect(await fetchFrom([{}], true)).toEqual(['unkept', ''])
})
