import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import type { MatchedPush, MovePush, RoomMove } from '@/core/protocol/room'
import { legalMoves } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { positionAfter, startPosition } from '@/rules/position'
import { toWireMove } from '@/rules/wire-move'
import type { Client } from './testing/client'
import { spawnService } from './testing/spawn'

const plies = 12
const everyMs = 2000
const floodASecond = 1000
const atOnce = 50
const moveRoute = 'game.gameHandler.chessMove'

type Pair = [red: Client, black: Client]

/** Legal moves, other ones for each seed. */
function gameOf(seed: number): RoomMove['move_chess_data'][] {
  let position = startPosition
  return Array.from({ length: plies }, (_, ply) => {
    const moves = legalMoves(position)
    const move = moves[(seed * 31 + ply * 17) % moves.length]!
    const wire = toWireMove(parseMoveCoords(move)!, position)
    position = positionAfter(position, move)
    return wire
  })
}

/** A few at a time: it isn't the doors that are measured. */
async function enter(clients: readonly Client[]): Promise<void> {
  for (let first = 0; first < clients.length; first += atOnce) {
    await Promise.all(clients.slice(first, first + atOnce).map(async (client, index) => {
      // The service takes so many logins from one address, and no more.
      client.from = `10.0.${first / atOnce}.${index}`
      await client.signInAsGuest(`bench-${first + index}`)
      await client.connect()
      const { errno, message } = await client.enter()
      if (errno !== 0) throw new Error(`guest ${first + index}: ${message}`)
    }))
  }
}

/** Everybody searches for an opponent at once. */
async function pairUp(players: readonly Client[]): Promise<Map<number, Pair>> {
  const rooms = new Map<number, Pair>()
  const seated = players.map((client) => new Promise<void>((resolve) => {
    client.socket?.once('onMsg_matchTable', ({ data }: { data: MatchedPush }) => {
      const pair = rooms.get(data.roomID) ?? [client, client]
      pair[data.role - 1] = client
      rooms.set(data.roomID, pair)
      resolve()
    })
  }))
  for (const client of players) void client.request('game.gameHandler.matchTable', { type: 'qlcp' })
  await Promise.all(seated)
  return rooms
}

function hears({ socket }: Client, step: number): Promise<void> {
  return new Promise((resolve) => {
    const listen = ({ data }: { data: MovePush }): void => {
      if (data.movesIndex !== step) return
      socket?.off('onMsg_chessMove', listen)
      resolve()
    }
    socket?.on('onMsg_chessMove', listen)
  })
}

/** Answers how long each move took to reach the other one. */
async function play(roomID: number, [red, black]: Pair, moves: readonly RoomMove['move_chess_data'][], first: number): Promise<number[]> {
  const times: number[] = []
  for (const [index, move] of moves.entries()) {
    const ply = first + index
    const [mover, other] = ply % 2 === 0 ? [red, black] : [black, red]
    const sent = performance.now()
    const arrival = hears(other, ply + 1)
    const { errno, message } = await mover.request(moveRoute, { roomID: String(roomID), move_chess_data: move })
    if (errno !== 0) throw new Error(`move ${ply + 1} of room ${roomID}: ${message}`)
    await arrival
    times.push(performance.now() - sent)
    await pause(systemClock, everyMs - (performance.now() - sent))
  }
  return times
}

/** Moves that nobody may make, until it is told to stop. */
async function flood(client: Client, roomID: number, move: RoomMove['move_chess_data'], isOver: () => boolean): Promise<number> {
  let sent = 0
  for (const start = performance.now(); !isOver(); await pause(systemClock, 10)) {
    for (; sent < ((performance.now() - start) * floodASecond) / 1000; sent++) {
      client.socket?.emit('message', `\0\0\0\x01${String.fromCharCode(moveRoute.length)}${moveRoute}${JSON.stringify({ roomID, move_chess_data: move })}`)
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
  const [stranger, ...players] = Array.from({ length: 2 * games + 1 }, () => service.client())
  try {
    await enter([stranger!, ...players])
    const start = performance.now()
    const rooms = await pairUp(players)
    print(`${players.length} people paired in ${Math.round(performance.now() - start)} ms`)

    // Worked out while games run, they would hold up the players of this process.
    const lines = players.slice(0, games).map((_, index) => gameOf(index))
    const half = plies / 2
    const round = async (first: number): Promise<string> => {
      const times = await Promise.all([...rooms].map(async ([roomID, pair], index) => {
        await pause(systemClock, (index * everyMs) / games)
        return play(roomID, pair, lines[index]!.slice(first, first + half), first)
      }))
      const sorted = times.flat().sort((a, b) => a - b)
      const within = (share: number): string => `${(sorted[Math.floor(sorted.length * share)] ?? 0).toFixed(1)} ms`
      return `${sorted.length} moves, half there within ${within(0.5)}, 99 of 100 within ${within(0.99)}, all within ${within(0.9999)}`
    }
    print(await round(0))
    let isOver = false
    const [roomID = 0] = rooms.keys()
    const flooding = flood(stranger!, roomID, lines[0]![half]!, () => isOver)
    const result = await round(half)
    isOver = true
    print(`beside ${await flooding} moves of a stranger: ${result}`)
  } finally {
    for (const client of [stranger!, ...players]) client.close()
    service.kill()
    rmSync(dataDir, { recursive: true, force: true })
  }
}
