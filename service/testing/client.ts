/*
 * Talks to a running service as an app does, over signed HTTP calls and a Socket.IO connection.
 * Signing in fills login, which later calls and the entry message take their ids from, so the
 * order is sign in, connect, enter. Requests over the socket are numbered, and each answer finds
 * its promise in waiting by that number; events under other names are collected in pushes for a
 * test to read.
 */
import { createHash } from 'node:crypto'
import { io, type Socket } from 'socket.io-client'
import type { LoginReply } from '@/core/protocol/accounts'

export interface Answer<T = unknown> {
  errno: number
  message: string
  data: T
}

const hour = 3_600_000
const day = 24 * hour
const key = 'abcdefghijklmn'
const salt = 'saltsaltsalt123'

/** An app without the app: plain fetch and a plain Socket.IO client, as its protocol is written down. */
export class Client {
  readonly url: string
  login: LoginReply | null = null
  socket: Socket | null = null
  /** Where it seems to call from; '' is this machine. */
  from = ''
  readonly pushes: [name: string, payload: unknown][] = []
  private readonly waiting = new Map<number, (answer: Answer<never>) => void>()
  private lastId = 0

  constructor(url: string) {
    this.url = url
  }

  /**
   * Without a body this is a GET; an object, even an empty one, makes it a POST with JSON.
   */
  async fetch<T = unknown>(path: string, body?: object): Promise<Answer<T>> {
    const init = body && { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) }
    return (await fetch(new URL(path, this.url), init)).json() as Promise<Answer<T>>
  }

  async api<T = unknown>(query: string, fields: Record<string, string> = {}): Promise<Answer<T>> {
    // Asks for the address on each call, so nothing from an earlier discovery is relied on.
    const { data } = await this.fetch<{ lesson_url: string }>('/discover', {})
    const user = `appuid=${this.login?.uid ?? ''}&originuid=${this.login?.originuid ?? ''}`
    const url = `${data.lesson_url}&${user}&${query}&appKey=${key}&login=yk`
    // Sorts the query items as they stand in the address, adds the salt as the last one and hashes
    // the whole: b=2&a=1 is signed as a=1&b=2& and the salt. The form fields aren't covered by it.
    const items = url.slice(url.indexOf('?') + 1).split('&').sort()
    const sign = createHash('md5').update([...items, salt].join('&')).digest('hex')
    const headers = this.from ? { 'X-Forwarded-For': this.from } : undefined
    const reply = await fetch(`${url}&sign=${sign}`, { method: 'POST', headers, body: new URLSearchParams(fields) })
    return reply.json() as Promise<Answer<T>>
  }

  async signInAsGuest(device: string): Promise<LoginReply> {
    const { data } = await this.api<LoginReply>('do=login', { type: 'yk', uuid: device })
    this.login = data
    return data
  }

  /** Signs in as a seeded person; needs DEV=1. */
  async signInAs(uid: number): Promise<void> {
    const { data } = await this.fetch<{ originuid: string; userexpire: number }>('/dev/login', { uid })
    this.login = { uid, originuid: data.originuid, expire_time: data.userexpire }
  }

  async connect(line = new URL(this.url).host, transports = ['websocket']): Promise<void> {
    const extraHeaders = this.from ? { 'X-Forwarded-For': this.from } : undefined
    const socket = io(`http://${line}`, { transports, reconnection: false, forceNew: true, extraHeaders })
    this.socket = socket
    socket.on('message', ({ id, body }: { id: number; body: Answer<never> }) => {
      this.waiting.get(id)?.(body)
      this.waiting.delete(id)
    })
    // onAny hears answers too, so 'message' is left out and pushes holds only the other events.
    socket.onAny((name: string, payload: unknown) => {
      if (name !== 'message') this.pushes.push([name, payload])
    })
    // The listeners above are in place before this wait, so a push right after connecting isn't
    // lost. With reconnection off, the first failure rejects.
    await new Promise<void>((resolve, reject) => {
      socket.on('connect', resolve)
      socket.on('connect_error', reject)
    })
  }

  /**
   * Needs connect first: without a socket nothing is sent and the promise never settles.
   */
  request<T = unknown>(route: string, body: object = {}): Promise<Answer<T>> {
    const id = ++this.lastId
    // The header is the id in four bytes, highest first, then the route's length in one: id 258
    // gives 0, 0, 1, 2.
    this.socket?.emit('message', String.fromCharCode(id >>> 24, (id >>> 16) & 255, (id >>> 8) & 255, id & 255, route.length) + route + JSON.stringify(body))
    return new Promise((resolve) => this.waiting.set(id, resolve))
  }

  enter(): Promise<Answer> {
    return this.request('connector.entryHandler.enter', { cver: 4, uid: this.login?.uid, originuid: this.login?.originuid })
  }

  /** A seeded person with the app open; needs DEV=1. */
  async enterAs(uid: number): Promise<void> {
    await this.signInAs(uid)
    await this.connect()
    await this.enter()
  }

  /** Moves the service's clock to so many milliseconds after the next midnight in China, when its days begin; needs DEV=1. */
  async nextDay(after = 0): Promise<void> {
    // Moving by 0 leaves the clock alone and only reads it.
    const { now } = (await this.fetch<{ now: number }>('/dev/clock', { ms: 0 })).data
    // At 0:00 UTC it is 8:00 in China, so the clock moves on 16 hours; exactly at midnight there
    // it moves a whole day.
    await this.fetch('/dev/clock', { ms: day - ((now + 8 * hour) % day) + after })
  }

  /** The reason why the connection ended. */
  ended(): Promise<string> {
    // Must be called before the connection drops, as once hears only what comes later.
    return new Promise((resolve) => this.socket?.once('disconnect', resolve))
  }

  close(): void {
    this.socket?.close()
  }
}
