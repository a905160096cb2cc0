/*
 * Measures answer times under load: it starts a service on a temporary data directory, brings in
 * 500 guests together, then has each make ten requests about a second apart. The clients add to
 * one shared list of times, which is sorted once the last has finished.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { pause } from '@/core/late'
import { systemClock } from '@/core/clock'
import { spawnService } from './testing/spawn'

const people = 500
const rounds = 10

/** Everybody asks once a second; wished for: 99 of 100 answers within 50 ms. */
export async function bench(print: (line: string) => void): Promise<void> {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'service-bench-'))
  const service = await spawnService({ DATA_DIR: dataDir })
  const clients = Array.from({ length: people }, () => service.client())
  try {
    const start = performance.now()
    await Promise.all(
      clients.map(async (client, index) => {
        await client.signInAsGuest(`bench-${index}`)
        await client.connect()
        await client.enter()
      }),
    )
    print(`service: ${people} guests signed in and entered in ${Math.round(performance.now() - start)} ms`)

    const times: number[] = []
    await Promise.all(
      clients.map(async (client, index) => {
        // Spreads the starts over one second: client 250 waits 500 ms, so the requests do not come
        // in bursts of 500.
        await pause(systemClock, (index * 1000) / people)
        for (let round = 0; round < rounds; round++) {
          const asked = performance.now()
          const writes = round % 2 === 0
          await (writes ? client.request('ws.wsHandler.updateSetting', { type: 'sound', value: 1 }) : client.request('ws.wsHandler.getCommonData'))
          const took = performance.now() - asked
          times.push(took)
          // Waits only for the rest of the second, 970 ms after a 30 ms answer, so slow answers do
          // not lower the load.
          await pause(systemClock, 1000 - took)
        }
      }),
    )
    times.sort((a, b) => a - b)
    // With 5000 times, a share of 0.99 picks index 4950 and 0.9999 picks 4999, the last.
    const within = (share: number): string => `${(times[Math.floor(times.length * share)] ?? 0).toFixed(1)} ms`
    print(`service: ${times.length} answers to ${people} people, half within ${within(0.5)}, 99 of 100 within ${within(0.99)}, all within ${within(0.9999)}`)
  } finally {
    for (const client of clients) client.close()
    service.kill()
    rmSync(dataDir, { recursive: true, force: true })
  }
}
