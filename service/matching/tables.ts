import type { TableRow } from '@/core/protocol/room'
import type { Core } from '../core/core'
import type { RoomView } from '../rooms/room-view'
import type { Rooms } from '../rooms/rooms'

interface Parts {
  rooms: Rooms
  view: RoomView
}

interface List {
  at: number
  rows: TableRow[]
}

/** Rated games, and matches against the computer. */
type ListType = 'QLCP' | 'AI'

const mostRows = 50
const staysFresh = 1000

/** The games that can be watched. Everybody gets the same list for a moment, however many ask. */
export class Tables {
  private readonly core: Core
  private readonly parts: Parts
  private readonly lists = new Map<ListType, List>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  list(type: ListType): TableRow[] {
    const now = this.core.clock.now()
    const known = this.lists.get(type)
    if (known && now - known.at < staysFresh) return known.rows
    const { rooms, view } = this.parts
    const rows = rooms.watchable(type, mostRows).map((room) => view.tableRow(room))
    this.lists.set(type, { at: now, rows })
    return rows
  }
}
