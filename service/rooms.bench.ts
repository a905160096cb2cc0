import { fork, type ChildProcess } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import type { RoomMove } from '@/core/protocol/room'
import type { Client } from './testing/client'
import type { CrowdOrder, Paired } from './testing/crowd'
import { spawnService } from './testing/spawn'

const plies = 12
const everyMs = 2000
const floodASecond = 1000
/** In each process of players: what holds one of them up for a moment neither looks like the service nor grows with the games. */
const gamesTogether = 500
const moveRoute = 'game.gameHandler.chessMove'

function openCrowd(): ChildProcess {
  return fork(path.join(import.meta.dirname, 'testing/crowd.ts'), { execArgv: ['--import', 'tsx'] })
}

function ask<Answer>(crowd: ChildProcess, order: CrowdOrder): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const end = (code: number | null): void => reject(new Error(`the players ended with ${code}`))
    crowd.once('exit', end)
    crowd.once('message', (answer) => {
      crowd.off('exit', end)
      resolve(answer as Answer)
    })
    crowd.send(order)
  })
}

/** Moves that nobody may make, until it is told to stop. */
async function flood(client: Client, move: RoomMove, isOver: () => boolean): Promise<number> {
  let sent = 0
  for (const start = performance.now(); !isOver(); await pause(systemClock, 10)) {
    for (; sent < ((performance.now() - start) * floodASecond) / 1000; sent++) {
      client.socket?.emit('message', `\0\0\0\x01${String.fromCharCode(moveRoute.length)}${moveRoute}${JSON.stringify(move)}`)
    }
  }
  return sent
}

/** A move every 2 s in each game; wished for: it is on the other phone within 50 ms, and four times the games take at most twice the time. */
export async function bench(print: (line: string) => void): Promise<void> {
  for (const games of [500, 2000]) await measure(games, (line) => print(`${games} games: ${line}`))
}

async function measure(games: number, print: (line: string) => void): Promise<void> {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'rooms-bench-'))
  // A new service takes in its library for minutes; that comes once, and isn't what is measured.
  const service = await spawnService({ DATA_DIR: dataDir, LIBRARY_GAMES: '1' })
  const crowds = Array.from({ length: games / gamesTogether }, openCrowd)
  const stranger = service.client()
  try {
    await stranger.signInAsGuest('stranger')
    await stranger.connect()
    await stranger.enter()
    for (const [index, crowd] of crowds.entries()) {
      await ask(crowd, { enter: { url: stranger.url, first: index * gamesTogether, games: gamesTogether, plies } })
    }
    const paired: Paired[] = []
    // One after the other: whoever searches finds somebody of his own process.
    for (const crowd of crowds) paired.push(await ask<Paired>(crowd, 'pair'))
    print(`${2 * games} people paired in ${Math.round(paired.reduce((sum, { tookMs }) => sum + tookMs, 0))} ms`)

    const round = async (from: number, to: number): Promise<string> => {
      const times = await Promise.all(crowds.map((crowd) => ask<number[]>(crowd, { play: { from, to, everyMs } })))
      const sorted = times.flat().sort((a, b) => a - b)
      const within = (share: number): string => `${(sorted[Math.floor(sorted.length * share)] ?? 0).toFixed(1)} ms`
      return `${sorted.length} moves, half there within ${within(0.5)}, 99 of 100 within ${within(0.99)}, all within ${within(0.9999)}`
    }
    print(await round(0, plies / 2))
    let isOver = false
    const flooding = flood(stranger, paired[0]!.move, () => isOver)
    const result = await round(plies / 2, plies)
    isOver = true
    print(`beside ${await flooding} moves of a stranger: ${result}`)
  } finally {
    stranger.close()
    for (const crowd of crowds) crowd.kill()
    service.kill()
    rmSync(dataDir, { recursive: true, force: true })
  }
}
