import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import type { Core } from '../core/core'
import { randomToken } from '../core/random'
import type { Table } from '../core/store'

interface BoardPhoto {
  /** Nobody can guess it, and nothing in it comes from the sender. */
  name: string
  at: number
  /** What was read in it, and what the user made of that: they tell how well the reader reads. */
  read?: string
  final?: string
}

const most = 200
const longest = 24 * 3600_000

/** Photos of boards, kept for a while: whoever has to show the corners needn't send his again. */
export class BoardPhotos {
  private readonly core: Core
  private readonly rows: Table<BoardPhoto>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('board_photo')
  }

  /** "" while there is no room for it. */
  add(photo: Uint8Array): string {
    const { clock, disk, random } = this.core
    if (disk.isLow) return ''
    this.clear(most - 1)
    const name = randomToken(random)
    mkdirSync(path.dirname(this.fileOf(name)), { recursive: true })
    writeFileSync(this.fileOf(name), photo)
    this.rows.put({ name, at: clock.date() })
    return name
  }

  /** Null for every text that names none. */
  async find(name: string): Promise<Uint8Array | null> {
    this.clear(most)
    const known = this.rows.get({ name })
    return known ? readFile(this.fileOf(known.name)).catch(() => null) : null
  }

  note(name: string, facts: Pick<BoardPhoto, 'read' | 'final'>): void {
    const known = this.rows.get({ name })
    if (known) this.rows.put({ ...known, ...facts })
  }

  private clear(left: number): void {
    const kept = this.rows.find({}, { order: 'at desc, rowid desc' })
    for (const { name } of kept.filter(({ at }, index) => index >= left || at < this.core.clock.date() - longest)) {
      rmSync(this.fileOf(name), { force: true })
      this.rows.remove({ name })
    }
  }

  private fileOf(name: string): string {
    return path.join(this.core.settings.dataDir, 'photos', `${name}.jpg`)
  }
}
