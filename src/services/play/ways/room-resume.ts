import type { Clock } from '@/core/clock'
import { pause } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { activeRoomOf, activeRoomUrl, type ActiveRoom, type OwnRoomSource } from './active-room'

const leftMs = 60_000
const mostLeft = 32
const pageLimitMs = 5000
const pageCheckMs = 200
const settleMs = 500

const offers = {
  playing: { title: '对局恢复', content: '检测到你有一局正在进行的对弈，是否返回对局？', confirmText: '返回对局' },
  waiting: { title: '房间恢复', content: '检测到你还在一个好友对战房间中，是否返回房间？', confirmText: '返回房间' },
  awaited: { title: '房间恢复', content: '对手已准备，正在等您开局，是否返回房间？', confirmText: '返回房间' },
}

interface RoomResumeOptions {
  clock: Clock
  rooms: OwnRoomSource
  /** "" without a login. */
  getUid(): string
  setAccountStatus(status: { isPlaying: boolean; roomId?: string | null }): void
  /** "" while there is no page. */
  getTopRoute(): string
  isInRoom(): boolean
  /** False, too, when the signal ends it. */
  showModal(question: { title: string; content: string; confirmText: string; cancelText: string; signal: AbortSignal }): Promise<boolean>
  navigate(url: string): void
}

export type RoomResume = ReturnType<typeof createRoomResume>

/** Offers the way back to a game that goes on without its player: after a start of the app, or a lost connection. */
export function createRoomResume(options: RoomResumeOptions) {
  const { clock } = options
  const leftAt = new Map<string, number>()
  let isRunning = false
  /** The room that the user didn't want to go back to. */
  let declined = ''

  function isRecentlyLeft(roomId: string | number): boolean {
    const at = leftAt.get(String(roomId))
    return at !== undefined && clock.now() - at < leftMs
  }

  function canAsk(): boolean {
    const route = options.getTopRoute()
    return route !== '' && !/^pages\/(login|splash)/.test(route)
  }

  /** The page that a question can be asked on may still be on its way. */
  async function hasPage(): Promise<boolean> {
    const end = clock.now() + pageLimitMs
    while (!canAsk() && clock.now() < end) await pause(clock, pageCheckMs)
    await pause(clock, settleMs)
    return canAsk()
  }

  async function findRoom(): Promise<ActiveRoom | null> {
    const reply = await options.rooms.getPlayData({})
    const room = activeRoomOf(reply)
    const isActive = room.status === 'playing' || room.status === 'waiting'
    if (!isActive || isRecentlyLeft(room.rid)) {
      options.setAccountStatus({ isPlaying: false, ...(succeeded(reply) && { roomId: null }) })
      return null
    }
    options.setAccountStatus({ isPlaying: room.status === 'playing', roomId: room.rid })
    return room
  }

  /** The page of the room may have been on its way already. */
  async function watchFor(arrival: AbortController): Promise<void> {
    while (!arrival.signal.aborted) {
      await pause(clock, pageCheckMs)
      if (options.isInRoom()) arrival.abort()
    }
  }

  async function offer(isAwaited: boolean): Promise<void> {
    const uid = options.getUid()
    if (!uid || !(await hasPage())) return
    const room = await findRoom()
    if (!room || options.isInRoom() || (isAwaited ? room.watch : room.rid === declined)) return
    const arrival = new AbortController()
    void watchFor(arrival)
    const isWanted = await options.showModal({ ...offers[isAwaited && room.status === 'waiting' ? 'awaited' : room.status], cancelText: '留在当前页', signal: arrival.signal })
    const isThere = arrival.signal.aborted
    arrival.abort()
    if (isThere || uid !== options.getUid()) return
    declined = isWanted ? '' : room.rid
    if (isWanted) options.navigate(activeRoomUrl(room))
  }

  async function offerOnce(isAwaited = false): Promise<void> {
    if (isRunning) return
    isRunning = true
    await offer(isAwaited).catch(() => undefined)
    isRunning = false
  }

  return {
    /** After every entry into the game server's session. */
    maybeResumePlayingGame: () => offerOnce(),

    /** The other player of a friend room is ready: whoever stayed on another page hears of it. */
    async callBack(): Promise<void> {
      if (!options.isInRoom()) await offerOnce(true)
    },

    markRoomLeft(roomId: string | number): void {
      const id = String(roomId).trim()
      if (!id) return
      leftAt.set(id, clock.now())
      if (leftAt.size > mostLeft) for (const old of [...leftAt.keys()]) if (!isRecentlyLeft(old)) leftAt.delete(old)
    },

    isRecentlyLeft,
  }
}
