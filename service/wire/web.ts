import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import type { Readable } from 'node:stream'
import { errnoFailed } from '@/core/protocol/errno'
import { askerOf, isThisMachine } from '../core/asker'
import { badRequest, Refusal } from '../core/refusal'
import type { Intake, Sender } from './intake'
import { refusal } from './registry'

export interface WebRequest {
  method: string
  /** Decoded; begins with "/". */
  path: string
  /** Exactly as it stands in the address, without "?". */
  search: string
  query: URLSearchParams
  headers: IncomingHttpHeaders
  /** The service's address as the asker reaches it. */
  address: string
  /** Tells visitors apart. */
  asker: string
  fromThisMachine: boolean
  /** Refuses what is longer, without keeping it. `account` shares what may be on its way at a time. */
  read(longest: number, account?: unknown): Promise<Buffer>
}

export interface WebReply {
  status?: number
  headers: Readonly<Record<string, string | number>>
  body: string | Buffer | Readable
}

export type WebHandler = (request: WebRequest) => WebReply | Promise<WebReply>

/** By path. One that ends in "/" takes everything below it that no longer one takes. */
export type WebHandlers = Readonly<Record<string, WebHandler>>

/** The phone shells and other origins ask as well; who asks stands in the query, never in a cookie. */
const openToAll = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'content-type, range, x-requested-with, x-log-apiversion, x-log-bodyrawsize',
  'Access-Control-Allow-Methods': 'GET, POST',
  // Whoever goes on with a download asks whether the file is still the same.
  'Access-Control-Expose-Headers': 'ETag',
  'Access-Control-Max-Age': '86400',
}

export function json(value: object): WebReply {
  return { headers: { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' }, body: JSON.stringify(value) }
}

export function notFound(): WebReply {
  return { status: 404, headers: { 'Content-Type': 'text/plain; charset=utf-8' }, body: '没有这个页面' }
}

export async function readJson(request: WebRequest, longest: number): Promise<unknown> {
  try {
    return JSON.parse((await request.read(longest)).toString() || '{}') as unknown
  } catch (error) {
    throw error instanceof SyntaxError ? badRequest() : error
  }
}

/** Answers HTTP requests by the table of paths; `otherwise` takes what no path does. */
export function webListener(
  handlers: WebHandlers,
  otherwise: WebHandler,
  addressFor: (host: string | undefined) => string,
  intake: Intake,
): (request: IncomingMessage, response: ServerResponse) => void {
  async function reply(message: IncomingMessage): Promise<WebReply> {
    if (message.method === 'OPTIONS') return { status: 204, headers: {}, body: '' }
    try {
      const request = webRequest(message, addressFor(message.headers.host), intake)
      return await handlerFor(handlers, request.path, otherwise)(request)
    } catch (error) {
      if (error instanceof Refusal) return json(refusal(error.errno, error.message, error.data))
      if (error instanceof URIError) return notFound()
      // The query holds the login: only the path is named. A sender who left is no failure.
      if (!message.errored) console.error(`[${message.url?.split('?')[0]}]`, error)
      return json(refusal(errnoFailed, '服务繁忙，请稍后重试'))
    }
  }

  return (message, response) => {
    void reply(message).then(({ status = 200, headers, body }) => {
      intake.end(message)
      response.writeHead(status, { ...openToAll, ...headers })
      if (message.method === 'HEAD' || typeof body === 'string' || Buffer.isBuffer(body)) {
        response.end(message.method === 'HEAD' ? undefined : body)
        if (!Buffer.isBuffer(body) && typeof body !== 'string') body.destroy()
        return
      }
      body.on('error', () => response.destroy())
      response.on('close', () => body.destroy())
      body.pipe(response)
    })
  }
}

function handlerFor(handlers: WebHandlers, path: string, otherwise: WebHandler): WebHandler {
  for (let end = path.length; end > 1; end = path.lastIndexOf('/', end - 2) + 1) {
    const handler = own(handlers, path.slice(0, end))
    if (handler) return handler
  }
  return otherwise
}

function own(handlers: WebHandlers, path: string): WebHandler | undefined {
  return Object.hasOwn(handlers, path) ? handlers[path] : undefined
}

function webRequest(message: IncomingMessage, address: string, intake: Intake): WebRequest {
  const url = message.url ?? '/'
  const mark = url.indexOf('?')
  const search = mark < 0 ? '' : url.slice(mark + 1)
  const asker = askerOf(message.socket.remoteAddress, message.headers)
  return {
    method: message.method ?? 'GET',
    path: decodeURIComponent(mark < 0 ? url : url.slice(0, mark)),
    search,
    query: new URLSearchParams(search),
    headers: message.headers,
    address,
    asker,
    fromThisMachine: isThisMachine(message.socket.remoteAddress),
    read: (longest, account = message) => readBody(message, longest, intake, {
      address: asker, account, pause: () => message.pause(), resume: () => message.resume(), cut: () => message.destroy(new Error('too slow')),
    }),
  }
}

/** Beyond this a sender isn't worth an answer. */
const longestDrain = 256 * 1024 * 1024

function readBody(message: IncomingMessage, longest: number, intake: Intake, sender: Sender): Promise<Buffer> {
  const chunks: Buffer[] = []
  let size = 0
  return new Promise((resolve, reject) => {
    // The rest of a body that is too long is read and dropped, or the sender would never see the answer.
    message.on('data', (chunk: Buffer) => {
      size += chunk.length
      if (size > longest) chunks.length = 0
      else chunks.push(chunk)
      if (size > longestDrain) message.destroy(new Error('too much'))
      else intake.grow(message, Math.min(size, longest), sender)
    })
    message.on('end', () => {
      intake.complete(message, chunks.length > 0 ? size : 0, sender)
      if (size > longest) reject(badRequest('内容过大'))
      else resolve(Buffer.concat(chunks))
    })
    message.on('error', reject)
  })
}
