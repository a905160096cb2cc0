import { record } from '@/core/json'
import { session } from '@/kit/storage'

/** What the room page is told when it opens. It has no address of its own: a page that is loaded again goes back to its room. */
export interface RoomArgs {
  /** "qlcp", "guanka" or "hydz". */
  mode?: string
  roomID?: string
  /** "1": the service has seated the user there already. */
  seated?: string
  /** "3": he watches. */
  role?: string
  /** The side that he is going to play. */
  side?: string
  /** "1": whoever watches sits with black. */
  flip?: string
  /** "1": there is no room yet, an opponent is looked for; with `autostart` at once. */
  match?: string
  autostart?: string
  /** "1": a friend room is to be created. */
  create?: string
  /** Of the AI level. */
  num?: string
}

export const roomPagePath = '/pages/play/room'

const sessionKey = '__room_args'
const freshMs = 15_000

let pending: { args: RoomArgs; ts: number } | null = null

export function roomUrl(args: RoomArgs): string {
  return `${roomPagePath}?${new URLSearchParams({ ...args })}`
}

export function readRoomArgs(url: string): RoomArgs {
  return Object.fromEntries(new URLSearchParams(url.split('?').slice(1).join('?')))
}

/** For the page that opens next. */
export function stashRoomArgs(args: RoomArgs): void {
  pending = { args, ts: Date.now() }
  if (args.roomID) ignoringFailure(() => session?.setItem(sessionKey, JSON.stringify(args)))
}

/** Once, when the room page loads. Null: it has nothing to show, and the user goes to "/pages/play/match". */
export function takeRoomArgs(): RoomArgs | null {
  const fresh = pending && Date.now() - pending.ts <= freshMs ? pending.args : null
  pending = null
  const args = fresh ?? storedArgs()
  return args.roomID || args.create || args.match ? args : null
}

/** When the user leaves the room. */
export function dropRoomArgs(): void {
  ignoringFailure(() => session?.removeItem(sessionKey))
}

function storedArgs(): RoomArgs {
  const args = record(ignoringFailure(() => JSON.parse(session?.getItem(sessionKey) ?? '') as unknown))
  return args.roomID ? Object.fromEntries(Object.entries(args).map(([name, value]) => [name, String(value)])) : {}
}

/** A browser may block storage, and anybody may write to it. */
function ignoringFailure<T>(run: () => T): T | undefined {
  try {
    return run()
  } catch {
    return undefined
  }
}
