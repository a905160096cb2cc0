/*
 * Measures a spawned service from outside: how long a private message takes from the sender's
 * request to the push at the receiver, and how long a history page takes in a short and in a long
 * chat. The second part reads the chats that the first has written, so the order counts. The
 * service has a data directory of its own, removed at the end even after a failure.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { ChatRow } from '@/core/protocol/chat'
import { spawnService } from '../testing/spawn'

const handler = 'game.gameHandler'
const long = 10_000
const short = 20
const looks = 200

/** Wished for: a message reaches the other within 50 ms, and a long chat opens as fast as a short one. */
export async function bench(print: (line: string) => void): Promise<void> {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'chat-bench-'))
  const service = await spawnService({ DATA_DIR: dataDir, DEV: '1' })
  const [one, two] = [service.client(), service.client()]
  try {
    await one.enterAs(1004)
    await two.enterAs(1005)
    // Messages go out one at a time, so the first waiting resolver belongs to the push that comes
    // in.
    const arrivals: ((at: number) => void)[] = []
    two.socket?.on('onMsg_chatMessage', () => arrivals.shift()?.(performance.now()))
    // An answer from 1005 comes first, since a sender without one is held to 20 messages an hour.
    await two.request(`${handler}.sendChatMessage`, { type: 1, content: '你好', friendid: 1004 })
    const times: number[] = []
    for (let index = 0; index < long; index++) {
      // Nobody writes more in an hour.
      if (index % 500 === 499) await one.fetch('/dev/clock', { ms: 3_600_000 })
      // Set up before the request, as the push may overtake the answer.
      const arrived = new Promise<number>((resolve) => arrivals.push(resolve))
      const sent = performance.now()
      await one.request(`${handler}.sendChatMessage`, { type: 1, content: `第${index}条`, friendid: 1005 })
      times.push((await arrived) - sent)
    }
    for (let index = 0; index < short; index++) await one.request(`${handler}.sendChatMessage`, { type: 1, content: '你好', friendid: 1006 })
    times.sort((a, b) => a - b)
    // Of 10000 sorted times, 0.5 picks index 5000 and 0.9999 the last, 9999.
    const within = (share: number): string => `${(times[Math.floor(times.length * share)] ?? 0).toFixed(1)} ms`
    print(`chat: ${long} messages, half with the other within ${within(0.5)}, 99 of 100 within ${within(0.99)}, all within ${within(0.9999)}`)

    const open = async (friendid: number, part: object = {}): Promise<string> => {
      const start = performance.now()
      for (let look = 0; look < looks; look++) await one.request<ChatRow[]>(`${handler}.getChatMessage`, { friendid, page: 1, psize: 18, ...part })
      return `${((performance.now() - start) / looks).toFixed(2)} ms`
    }
    print(`chat: opened in ${await open(1006)} with ${short} messages, in ${await open(1005)} with ${long}, its middle in ${await open(1005, { before: long / 2 })}`)
  } finally {
    for (const client of [one, two]) client.close()
    service.kill()
    rmSync(dataDir, { recursive: true, force: true })
  }
}
