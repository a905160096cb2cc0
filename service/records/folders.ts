/*
 * Keeps people's folders in `collect_folder`, apart from folder 0, which has no row and is put in
 * front of the list by hand. What lies in a folder is known from the `folder` column of `collect`,
 * where the counts come from. Renaming and removing look for a folder by owner and id together, so
 * another person's id finds nothing.
 */
import type { CollectFolder } from '@/core/protocol/collections'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Table } from '../core/store'
import type { CollectKind } from './collections'

interface Folder {
  id?: number
  uid: number
  kind: CollectKind
  sort: number
  name: string
}

/** Where people keep what they collect. */
export class Folders {
  private readonly core: Core
  private readonly folders: Table<Folder>

  constructor(core: Core) {
    this.core = core
    this.folders = core.store.table('collect_folder')
  }

  /** The one that everybody has comes first. */
  list(uid: number, kind: CollectKind): CollectFolder[] {
    const rows = this.core.store.rows('select folder, count(*) as n from collect where uid = ? and kind = ? group by folder', uid, kind)
    const counts = new Map(rows.map(({ folder, n }) => [Number(folder), Number(n)]))
    const all = [{ id: 0, name: '主目录', sort: 0 }, ...this.of(uid, kind)]
    // A folder without items has no group in the query, hence the 0.
    return all.map(({ id = 0, name, sort }) => ({ id, name, chessnums: counts.get(id) ?? 0, sort }))
  }

  add(uid: number, kind: CollectKind, name: string): void {
    const last = this.of(uid, kind).at(-1)
    this.folders.put({ uid, kind, name, sort: (last?.sort ?? 0) + 1 })
  }

  rename(uid: number, id: number, name: string): void {
    this.folders.put({ ...this.need(uid, id), name })
  }

  /** With all that lies in it. */
  remove(uid: number, id: number): void {
    this.folders.remove({ uid, id })
  }

  /** Those that aren't named keep their order behind the others. */
  sort(uid: number, kind: CollectKind, ids: readonly number[]): void {
    // An id that isn't named ranks behind the last one, and the stable sort keeps such folders as
    // they were: with folders 1, 2, 3 and `ids` [3] the order becomes 3, 1, 2.
    const placeOf = ({ id = 0 }: Folder): number => (ids.includes(id) ? ids.indexOf(id) : ids.length)
    const sorted = this.of(uid, kind).sort((a, b) => placeOf(a) - placeOf(b))
    for (const [index, folder] of sorted.entries()) this.folders.put({ ...folder, sort: index + 1 })
  }

  /** Refuses what isn't his, or is for things of the other kind. */
  need(uid: number, id: number, kind?: CollectKind): Folder {
    const folder = this.folders.get({ uid, id })
    if (!folder || (kind && folder.kind !== kind)) throw refuse('目录不存在')
    return folder
  }

  private of(uid: number, kind: CollectKind): Folder[] {
    return this.folders.find({ uid, kind }, { order: 'sort, id' })
  }
}
