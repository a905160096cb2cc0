/*
 * Calls request over real connections to a server on this machine, which both tests share. The
 * path picks what happens: '/slow' gets no answer, '/stuck' a head and one byte, and whatever else
 * its method and body back with status 500.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { request } from './http'

let server: Server
let address = ''

beforeAll(async () => {
  server = createServer((incoming, reply) => {
    if (incoming.url === '/slow') return
    const parts: Buffer[] = []
    incoming.on('data', (part: Buffer) => parts.push(part))
    incoming.on('end', () => {
      reply.statusCode = 500
      // The head is sent at once; the rest of '/stuck' never comes.
      if (incoming.url === '/stuck') reply.write('a')
      else reply.end(`${incoming.method} ${Buffer.concat(parts).toString()}`)
    })
  })
  // Port 0 lets the system pick a free one, so the address is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})

afterAll(() => {
  server.closeAllConnections()
  server.close()
})

it('answers with any status and the body as text', async () => {
  expect(await request(address, { method: 'POST', body: '{"a":1}' })).toEqual({ status: 500, text: 'POST {"a":1}' })
})

it('tells a time limit, a cancelled call and a dead network apart', async () => {
  const stop = new AbortController()
  const stopped = request(`${address}/slow`, { signal: stop.signal })
  stop.abort()
  await expect(stopped).rejects.toThrow('request aborted')
  // The signal was aborted before this call and fires no second event: request has to look at it
  // first.
  await expect(request(address, { signal: stop.signal })).rejects.toThrow('request aborted')
  // With '/stuck' fetch itself resolves, so the limit must also cover reading the body.
  for (const path of ['/slow', '/stuck']) await expect(request(address + path, { timeout: 50 })).rejects.toThrow('request timeout')
  // Here fetch rejects while neither signal is aborted, which leaves the last message.
  await expect(request('http://127.0.0.1:1/')).rejects.toThrow('网络未连接，请检查网络后重试')
})
