/*
 * Sends texts through an Outlet to a real Socket.IO client, once by each transport, and closes the
 * line right after them. What the client has heard by the disconnect must be the same texts in the
 * same order.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Server } from 'socket.io'
import { io } from 'socket.io-client'
import { expect, it, onTestFinished } from 'vitest'
import { Outlet } from './outlet'

it.each(['websocket', 'polling'])('carries texts of every length by %s, in their order, the last one before the line closes', async (transport) => {
  // With the 22 bytes around each, these need all three frame headers: 22 bytes fit the short one,
  // 222 the middle one, and 90,022 the long one, as 车 takes three bytes.
  const texts = ['', '将军', 'x'.repeat(200), '车'.repeat(30_000), 'y'.repeat(70_000), '再见']
  const server = createServer()
  const sockets = new Server(server, { allowUpgrades: false })
  sockets.on('connection', (socket) => {
    const outlet = new Outlet(socket)
    for (const text of texts) outlet.emit('said', { text })
    // By WebSocket the texts still wait for a microtask, which would come after the line has
    // closed.
    outlet.flush()
    socket.disconnect(true)
  })
  await new Promise<void>((resolve) => server.listen(0, resolve))
  const client = io(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, { transports: [transport], reconnection: false })
  onTestFinished(async () => {
    client.close()
    await sockets.close()
  })
  const heard: string[] = []
  client.on('said', ({ text }: { text: string }) => heard.push(text))
  await new Promise((resolve) => client.once('disconnect', resolve))
  expect(heard).toEqual(texts)
})
