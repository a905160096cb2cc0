import { expect } from 'vitest'
import type { PlayPayload } from '@/core/protocol/room'
import type { PushName, Pushes } from '@/core/protocol/socket-ops'
import { parseMoveCoords } from '@/rules/move-text'
import type { Client } from './client'
import type { TestService } from './start'

const handler = 'game.gameHandler'

interface Push<N extends PushName> {
  errno: number
  message: string
  data: Pushes[N]
}

/** Somebody who plays, as an app would for him. */
export class Player {
  readonly uid: number
  readonly client: Client
  roomID = 0

  private constructor(uid: number, client: Client) {
    this.uid = uid
    this.client = client
  }

  static async enter(service: TestService, uid: number): Promise<Player> {
    const client = service.client()
    await client.enterAs(uid)
    return new Player(uid, client)
  }

  ask<T = unknown>(method: string, body: object = {}) {
    return this.client.request<T>(`${handler}.${method}`, body)
  }

  async state(): Promise<PlayPayload> {
    return (await this.ask<PlayPayload>('getPlayData')).data
  }

  /** A move in coordinates, on the board that the service shows. */
  async move(move: string, facts: { roomID?: number; board?: string } = {}) {
    const { from, to } = parseMoveCoords(move)!
    const board = facts.board ?? (await this.state()).playData.chessid_map
    return this.ask<PlayPayload | null>('chessMove', { roomID: String(facts.roomID ?? this.roomID), move_chess_data: { from_pos: from, to_pos: to, board } })
  }

  /** Takes the next push of that name, and waits for it. */
  async next<N extends PushName>(name: N): Promise<Push<N>> {
    const isWanted = ([other]: [string, unknown]): boolean => other === name
    await expect.poll(() => this.client.pushes.some(isWanted), { message: `${this.uid} hears ${name}` }).toBe(true)
    const [[, push]] = this.client.pushes.splice(this.client.pushes.findIndex(isWanted), 1) as [[string, unknown]]
    return push as Push<N>
  }

  heard(name: PushName): boolean {
    return this.client.pushes.some(([other]) => other === name)
  }
}

/** Both play in turns, red first. */
export async function playOn([red, black]: readonly [Player, Player], moves: readonly string[]): Promise<void> {
  for (const [ply, move] of moves.entries()) {
    expect(await (ply % 2 === 0 ? red : black).move(move), `${ply + 1}. ${move}`).toMatchObject({ errno: 0 })
  }
}
