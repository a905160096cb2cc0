import { systemClock, type Clock } from '@/core/clock'
import { pause, withLimit } from '@/core/late'
import { network, onNetwork } from '@/kit/network-state'
import type { Piece } from './files'

const pieceSize = 1 << 20
const restMs = 1000

interface DownloadOptions {
  /** Each piece begins where the last one ended, or at 0 when all begins anew. */
  write(piece: Piece, at: number): Promise<void>
  /** How often it may break off in a row without anything new. */
  retries: number
  /** How long nothing may come, in ms. */
  timeout: number
  signal: AbortSignal
  onProgress?(received: number, total: number): void
  clock?: Clock
}

/** "unkept": it came, and could not be written. */
export type DownloadEnd = 'done' | 'failed' | 'unkept'

/** How much of the file is there, and which one it is. */
interface Part {
  size: number
  tag: string
}

/** Fetches a file piece by piece. After a break it goes on where it was, and without a network it waits for one. */
export async function download(address: string, options: DownloadOptions): Promise<DownloadEnd> {
  const { retries, signal, clock = systemClock } = options
  const part: Part = { size: 0, tag: '' }
  // What writes files is there, too, before the network may go.
  if (!(await isKept(options.write(new Uint8Array(), 0)))) return 'unkept'
  let vain = 0
  while (!signal.aborted) {
    await networkBack(signal)
    const before = part.size
    const end = await receive(address, part, options).catch(() => null)
    if (end || signal.aborted) return end ?? 'failed'
    // The device hears a little later that its network is gone.
    await pause(clock, restMs)
    vain = part.size > before || !network().online ? 0 : vain + 1
    if (vain > retries) break
  }
  return 'failed'
}

const isKept = (writing: Promise<void>) => writing.then(() => true, () => false)

/** Rejects when it breaks off. */
async function receive(address: string, part: Part, { write, timeout, signal, onProgress, clock = systemClock }: DownloadOptions): Promise<DownloadEnd> {
  const stop = new AbortController()
  const abort = () => stop.abort()
  signal.addEventListener('abort', abort)
  const inTime = <T>(work: Promise<T>) => withLimit(work, timeout, clock, () => new Error('Nothing comes any more'))
  try {
    const headers = part.tag ? { Range: `bytes=${part.size}-` } : undefined
    // The browser's own store would keep it a second time.
    const reply = await inTime(fetch(address, { headers, signal: stop.signal, cache: 'no-store' }))
    const tag = reply.headers.get('ETag') ?? ''
    const goesOn = reply.status === 206 && tag === part.tag
    if (!goesOn) Object.assign(part, { size: 0, tag: reply.status === 200 ? tag : '' })
    if (reply.status === 206 && !goesOn) throw new Error('The file has changed')
    // A network that wants a login first answers everything with a page.
    if (!reply.ok || !reply.body || reply.headers.get('Content-Type')?.startsWith('text/html')) return 'failed'

    const total = part.size + Number(reply.headers.get('Content-Length') ?? 0)
    const body = reply.body.getReader()
    for (let more = true; more; ) {
      const { bytes, end } = await collect(() => inTime(body.read()), (size) => onProgress?.(part.size + size, total))
      if (signal.aborted) return 'failed'
      if (bytes.length > 0) {
        const size = part.size + bytes.length
        if (!(await isKept(write(bytes, part.size)))) return 'unkept'
        part.size = size
      }
      if (end === 'broken') throw new Error('The connection broke off')
      more = end === 'full'
    }
    if (part.size < total) throw new Error('The file is not whole')
    return part.size > 0 ? 'done' : 'failed'
  } finally {
    signal.removeEventListener('abort', abort)
    abort()
  }
}

/** Enough to be written at once, or all that came before the end. */
async function collect(read: () => Promise<ReadableStreamReadResult<Piece>>, onSize: (size: number) => void) {
  const came: Piece[] = []
  let size = 0
  let end: 'full' | 'over' | 'broken' = 'full'
  while (size < pieceSize && end === 'full') {
    const next = await read().catch(() => null)
    if (next?.value) {
      came.push(next.value)
      size += next.value.length
      onSize(size)
    } else end = next ? 'over' : 'broken'
  }
  return { bytes: new Uint8Array(await new Blob(came).arrayBuffer()), end }
}

function networkBack(signal: AbortSignal): Promise<void> {
  if (network().online) return Promise.resolve()
  return new Promise((resolve) => {
    const goOn = () => {
      stop()
      signal.removeEventListener('abort', goOn)
      resolve()
    }
    const stop = onNetwork(({ online }) => online && goOn())
    signal.addEventListener('abort', goOn)
  })
}
