/*
 * Keeps a row in `chess_like` for a person and a record while the like lasts, so counting likes is
 * counting rows.
 */
import type { Core } from '../core/core'
import type { Table } from '../core/store'

interface Like {
  chess: number
  uid: number
}

/** Who likes which record. */
export class RecordLikes {
  private readonly likes: Table<Like>

  constructor(core: Core) {
    this.likes = core.store.table('chess_like')
  }

  count(chess: number): number {
    return this.likes.count({ chess })
  }

  has(chess: number, uid: number): boolean {
    return this.likes.get({ chess, uid }) !== undefined
  }

  /** Answers whether he likes it now. */
  toggle(chess: number, uid: number): boolean {
    // The remove is also the test: a count above 0 means that he liked it until now.
    if (this.likes.remove({ chess, uid }) > 0) return false
    this.likes.put({ chess, uid })
    return true
  }
}
