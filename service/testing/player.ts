import { expect } from 'vitest'
import type { PlayPayload } from '@/core/protocol/room'
import type { PushName, Pushes } from '@/core/protocol/socket-ops'
import { parseMoveCoords } from '@/rules/move-text'
import type { Answer, Client } from './client'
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
  client: Client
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

  /** A new guest. */
  static async guest(service: Pick<TestService, 'client'>, device: string): Promise<Player> {
    const client = service.client()
    const { uid } = await client.signInAsGuest(device)
    await client.connect()
    await client.enter()
    return new Player(uid, client)
  }

  /** The same login with a new connection, to this service or the one in its place. */
  async comeBack(service: Pick<TestService, 'client'>): Promise<void> {
    const { login } = this.client
    this.client.close()
    this.client = service.client()
    this.client.login = login
    await this.client.connect()
    await this.client.enter()
  }

  ask<T = unknown>(method: string, body: object = {}): Promise<Answer<T>> {
    return this.client.request<T>(`${handler}.${method}`, body)
  }

  async state(): Promise<PlayPayload> {
    return (await this.ask<PlayPayload>('getPlayData')).data
  }

  /** A move in coordinates, on the board that the service shows. */
  async move(move: string, facts: { roomID?: number; board?: string } = {}): Promise<Answer<PlayPayload | null>> {
    const { from, to } = parseMoveCoords(move)!
    const board = facts.board ?? (await this.state()).playData.chessid_map
    return this.ask<PlayPayload | null>('chessMove', { roomID: String(facts.roomID ?? this.roomID), move_chess_data: { from_pos: from, to_pos: to, board } })
  }

  /** Takes the next push of that name, and waits for it. */
  async next<N extends PushName>(name: N): Promise<Push<N>> {
    const isWanted = ([other]: [string, unknown]): boolean => other === name
    await expect.poll(() => this.client.pushes.some(isWanted), { interval: 5, message: `${this.uid} hears ${name}` }).toBe(true)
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

/** A rated game of two who search for one; red first. */
export async function matched(one: Player, other: Player): Promise<[red: Player, black: Player]> {
  await one.ask('matchTable', { type: 'qlcp' })
  await other.ask('matchTable', { type: 'qlcp' })
  const { data } = await one.next('onMsg_matchTable')
  await other.next('onMsg_matchTable')
  for (const player of [one, other]) {
    await player.next('onMsg_gameStart')
    player.roomID = data.roomID
  }
  return data.side === 'red' ? [one, other] : [other, one]
}
