import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import type { MatchedPush, MovePush, RoomMove } from '@/core/protocol/room'
import { legalMoves } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { positionAfter, startPosition } from '@/rules/position'
import { toWireMove } from '@/rules/wire-move'
import { Client } from './client'

/** The players of the games from number `first` on. */
interface EnterOrder {
  url: string
  first: number
  games: number
  plies: number
}

/** Some plies of each game, one every so many milliseconds. */
interface PlayOrder {
  from: number
  to: number
  everyMs: number
}

/** What this process is asked for, one after the other. */
export type CrowdOrder = { enter: EnterOrder } | 'pair' | { play: PlayOrder }

/** What it answers. */
export interface Paired {
  tookMs: number
  /** The first one of the first game. */
  move: RoomMove
}

type WireMove = RoomMove['move_chess_data']
type Pair = [red: Client, black: Client]

interface Game {
  roomID: number
  pair: Pair
  moves: WireMove[]
}

const atOnce = 50

let players: Client[] = []
/** Worked out while games run, they would hold up the players. */
let lines: WireMove[][] = []
let games: Game[] = []

/** Legal moves, other ones for each seed. */
function movesOf(seed: number, plies: number): WireMove[] {
  let position = startPosition
  return Array.from({ length: plies }, (_, ply) => {
    const moves = legalMoves(position)
    const move = moves[(seed * 31 + ply * 17) % moves.length]!
    const wire = toWireMove(parseMoveCoords(move)!, position)
    position = positionAfter(position, move)
    return wire
  })
}

async function enter({ url, first, games: count, plies }: EnterOrder): Promise<void> {
  players = Array.from({ length: 2 * count }, () => new Client(url))
  lines = Array.from({ length: count }, (_, index) => movesOf(first + index, plies))
  // A few at a time: it isn't the doors that are measured.
  for (let begun = 0; begun < players.length; begun += atOnce) {
    await Promise.all(players.slice(begun, begun + atOnce).map(async (client, index) => {
      const guest = 2 * first + begun + index
      // The service takes so many logins from one address, and no more.
      client.from = `10.0.${Math.floor(guest / atOnce)}.${index}`
      await client.signInAsGuest(`bench-${guest}`)
      await client.connect()
      const { errno, message } = await client.enter()
      if (errno !== 0) throw new Error(`guest ${guest}: ${message}`)
    }))
  }
}

/** Everybody searches for an opponent at once. */
async function pair(): Promise<Paired> {
  const start = performance.now()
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
  games = [...rooms].map(([roomID, pair], index) => ({ roomID, pair, moves: lines[index]! }))
  const [{ roomID, moves: [move] }] = games as [Game]
  return { tookMs: performance.now() - start, move: { roomID: String(roomID), move_chess_data: move! } }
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
async function playOn({ roomID, pair: [red, black], moves }: Game, { from, to, everyMs }: PlayOrder): Promise<number[]> {
  const times: number[] = []
  for (let ply = from; ply < to; ply++) {
    const [mover, other] = ply % 2 === 0 ? [red, black] : [black, red]
    const sent = performance.now()
    const arrival = hears(other, ply + 1)
    const { errno, message } = await mover.request('game.gameHandler.chessMove', { roomID: String(roomID), move_chess_data: moves[ply] })
    if (errno !== 0) throw new Error(`move ${ply + 1} of room ${roomID}: ${message}`)
    await arrival
    times.push(performance.now() - sent)
    await pause(systemClock, everyMs - (performance.now() - sent))
  }
  return times
}

/** The moves of all games spread over the time between two. */
async function play(order: PlayOrder): Promise<number[]> {
  const times = await Promise.all(games.map(async (game, index) => {
    await pause(systemClock, (index * order.everyMs) / games.length)
    return playOn(game, order)
  }))
  return times.flat()
}

function obey(order: CrowdOrder): Promise<unknown> {
  if (order === 'pair') return pair()
  return 'enter' in order ? enter(order.enter) : play(order.play)
}

process.on('message', async (order: CrowdOrder) => process.send?.((await obey(order)) ?? null))
