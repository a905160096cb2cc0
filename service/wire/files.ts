import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import type { IncomingHttpHeaders } from 'node:http'
import path from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { notFound, type WebHandler, type WebReply, type WebRequest } from './web'

const types: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json',
  '.md': 'text/markdown; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.mp4': 'video/mp4',
}
const packable = /^(text|application\/(json|manifest|wasm)|image\/svg)/

/** The build names these after their content. */
const hashed = /^\/assets\/.+-[\w-]{8}\.\w+$/

/** 9 takes eighty times as long for a hundredth less, and the first who opens a page waits for it. */
const quality = 6

const encoders = {
  br: (data: Buffer) =>
    promisify(brotliCompress)(data, {
      params: { [constants.BROTLI_PARAM_QUALITY]: quality, [constants.BROTLI_PARAM_SIZE_HINT]: data.length },
    }),
  gzip: promisify(gzip),
}

/** By encoding and file. */
const packed = new Map<string, { tag: string; data: Promise<Buffer> }>()

function pack(file: string, encoding: keyof typeof encoders, tag: string): Promise<Buffer> {
  const key = `${encoding} ${file}`
  const known = packed.get(key)
  if (known?.tag === tag) return known.data
  const data = readFile(file).then(encoders[encoding])
  packed.set(key, { tag, data })
  data.catch(() => packed.delete(key))
  return data
}

/** Pictures and sounds change with a new app at most: in a tunnel an old one is better than none. */
const lasting = 'public, max-age=300, stale-while-revalidate=2592000'

/**
 * Serves a folder below `prefix`: texts packed once and kept, everything else as it is, in ranges when asked.
 * A file whose name is `unchanging` is asked for once.
 */
export function folderHandler(folder: string, prefix = '', unchanging = hashed): WebHandler {
  return async (request) => {
    const asked = request.path.slice(prefix.length)
    const name = asked.endsWith('/') ? `${asked}index.html` : asked
    const file = path.join(folder, name)
    const inside = file.startsWith(folder + path.sep) && !name.includes('\0') && !name.includes('/.')
    const facts = inside ? await stat(file).catch(() => null) : null
    if (!facts?.isFile()) return notFound()

    const type = types[path.extname(file).toLowerCase()] ?? 'application/octet-stream'
    const tag = `"${facts.size.toString(36)}-${Math.round(facts.mtimeMs).toString(36)}"`
    const headers = {
      'Content-Type': type,
      'Cache-Control': unchanging.test(name) ? 'public, max-age=31536000, immutable' : /^(image|audio|font)\//.test(type) ? lasting : 'no-cache',
      ETag: tag,
      'X-Content-Type-Options': 'nosniff',
    }
    if (request.headers['if-none-match']?.includes(tag)) return { status: 304, headers, body: '' }
    const encoding = packable.test(type) && facts.size > 1000 ? bestEncoding(request) : null
    if (!encoding) return plain(request.headers, file, facts.size, headers)
    const body = await pack(file, encoding, tag)
    return { headers: { ...headers, 'Content-Encoding': encoding, 'Content-Length': body.length, Vary: 'Accept-Encoding' }, body }
  }
}

/** The built app. Whoever opens an address that it doesn't have lands on its first page. */
export function appHandler(folder: string): WebHandler {
  const files = folderHandler(folder)
  return async (request) => {
    const reply = await files(request)
    const lost = reply.status === 404 && request.path !== '/' && request.headers.accept?.includes('text/html')
    return lost ? { status: 302, headers: { Location: '/' }, body: '' } : reply
  }
}

function bestEncoding({ headers }: WebRequest): 'br' | 'gzip' | null {
  const accepted = String(headers['accept-encoding'] ?? '')
  return /\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) ? 'gzip' : null
}

function plain(asked: IncomingHttpHeaders, file: string, size: number, headers: Record<'ETag', string>): WebReply {
  const changed = asked['if-range'] !== undefined && asked['if-range'] !== headers.ETag
  const range = changed ? null : readRange(asked.range, size)
  const common = { ...headers, 'Accept-Ranges': 'bytes' }
  if (range === 'none') return { status: 416, headers: { ...common, 'Content-Range': `bytes */${size}` }, body: '' }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  return {
    status: range ? 206 : 200,
    headers: { ...common, 'Content-Length': end - start + 1, ...(range && { 'Content-Range': `bytes ${start}-${end}/${size}` }) },
    body: size === 0 ? '' : createReadStream(file, { start, end }),
  }
}

/** One range is served; a list of them or another unit gets the whole file. */
function readRange(header: string | undefined, size: number): { start: number; end: number } | 'none' | null {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return null
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start > end || start >= size ? 'none' : { start, end }
}
