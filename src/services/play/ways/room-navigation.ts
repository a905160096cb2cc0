import { toast } from '@/kit/dialogs'
import { emit } from '@/kit/events'
import { getPages, goBack, openPage, relaunch, replacePage, type Page } from '@/kit/pages'
import { sameId } from '../players/room-player'
import { clearRoomFinished } from './finished-room'
import { readRoomArgs, roomPagePath, stashRoomArgs } from './room-args'

/** The service has taken the user to another room: a room page that hears it leaves its own without asking to. */
export const inviteRoomTakeoverEvent = 'velk:invite-room-takeover'

declare module '@/kit/events' {
  interface AppEvents {
    'velk:invite-room-takeover': undefined
  }
}

/** What a room page tells of itself while it is open. */
export interface OpenRoom {
  /** "" until its room is found or created. */
  readonly roomID: string
  /** The user plays in it, right now. */
  readonly isPlaying: boolean
  /** It is on its way out. */
  readonly exiting: boolean
}

/** Follows the game of the room beneath it. */
const guideRoute = 'pages/play/spectate-guide'
/** The user plays the computer, or follows a game that he watches: a room can wait. */
const otherBoards = ['pages/play/ai-room', guideRoute]

type Way = 'navigateTo' | 'redirectTo' | 'reLaunch'

const openRooms = new WeakMap<Page, OpenRoom>()
const roomRoute = roomPagePath.slice(1)

/** For the room page, when it loads: there is one at a time, and whoever opens a room asks it. */
export function registerRoomPage(page: Page, room: OpenRoom): void {
  openRooms.set(page, room)
}

/** Whether the page on top shows a room; one that still looks for an opponent has none. */
export function isInRoom(): boolean {
  const page = getPages().at(-1)
  return page?.route === guideRoute || (page?.route === roomRoute && openRooms.get(page)?.roomID !== '')
}

export function isRoomOpen(roomID: number): boolean {
  return getPages().some((page) => {
    const room = openRooms.get(page)
    return room !== undefined && !room.exiting && sameId(room.roomID, roomID)
  })
}

export function isAtBoard(): boolean {
  return isInRoom() || otherBoards.includes(getPages().at(-1)?.route ?? '')
}

/** Whether he plays on the page on top, or is in that room. */
export function isBusyAtBoard(roomID: string): boolean {
  const page = getPages().at(-1)
  const room = page && openRooms.get(page)
  return room ? room.isPlaying || sameId(room.roomID, roomID) : otherBoards.includes(page?.route ?? '')
}

/** The way of pages into a room. A running game isn't left for another room. */
export function openRoomPage(url: string, way: Way = 'navigateTo'): Promise<void> {
  return inOrder(() => open(url, way, false))
}

/** The way of challenges and started games: the service has put the user there already. */
export function navigateToRoom(url: string): Promise<void> {
  return inOrder(() => open(url, 'navigateTo', true))
}

let last: Promise<void> = Promise.resolve()

/** Each looks for the open room page only when those before have come to their end. */
function inOrder(navigate: () => Promise<void>): Promise<void> {
  last = last.then(navigate).catch((error) => {
    console.warn('[room]', error)
    toast('网络不太好，请稍后重试')
  })
  return last
}

async function open(url: string, way: Way, isMoved: boolean): Promise<void> {
  const args = readRoomArgs(url)
  const pages = getPages()
  const index = pages.map(({ route }) => route).lastIndexOf(roomRoute)
  const old = pages[index]
  const room = old && openRooms.get(old)
  if (room && !room.exiting && sameId(room.roomID, args.roomID)) {
    const above = pages.length - 1 - index
    return above > 0 ? goBack(above) : undefined
  }
  if (room?.isPlaying && args.roomID && !isMoved) return void toast('您有未结束的对局，请先处理')
  if (old && isMoved) emit(inviteRoomTakeoverEvent, undefined)
  // Friends play on in the same room: only a page that is loaded again may find its game over.
  clearRoomFinished()
  stashRoomArgs(args)
  if (way === 'reLaunch') return relaunch(roomPagePath)
  const opening = old || way === 'redirectTo' ? replacePage(roomPagePath, old) : openPage(roomPagePath)
  return opening.catch(() => relaunch(roomPagePath))
}
