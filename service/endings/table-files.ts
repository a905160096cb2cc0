/*
 * Keeps the codes of each material as the raw bytes of one file, all in one folder. A table is
 * either loaded whole or opened to read single bytes, and then the caller has to close it. The
 * modification time of a file serves as its time of last use: `touch` sets it and `trim` removes
 * files by it.
 */
import { closeSync, existsSync, mkdirSync, openSync, readdirSync, readSync, renameSync, rmSync, statSync, utimesSync, writeSync } from 'node:fs'
import path from 'node:path'
import { sharedMemory } from './lineups'
import type { Material } from './material'

const chunk = 1 << 24

/** The finished tables, a file each. */
export class TableFiles {
  private readonly folder: string

  constructor(folder: string) {
    this.folder = folder
  }

  has(material: Material): boolean {
    return existsSync(this.fileOf(material))
  }

  save(material: Material, codes: Uint8Array): void {
    const file = this.fileOf(material)
    const unfinished = `${file}.new`
    mkdirSync(this.folder, { recursive: true })
    const handle = openSync(unfinished, 'w')
    try {
      // A call may write less than it was asked to, so `at` moves on by what it returns.
      for (let at = 0; at < codes.length;) at += writeSync(handle, codes, at, Math.min(chunk, codes.length - at))
    } finally {
      closeSync(handle)
    }
    // Only a fully written file gets its final name; after a failed write `has`, `load` and `open`
    // don't see the rest.
    renameSync(unfinished, file)
  }

  load(material: Material): Uint8Array {
    const file = this.fileOf(material)
    const codes = sharedMemory(Uint8Array, statSync(file).size)
    const handle = openSync(file, 'r')
    try {
      for (let at = 0; at < codes.length;) {
        const count = readSync(handle, codes, at, Math.min(chunk, codes.length - at), at)
        // Without this a file that ends early would keep the loop going for ever.
        if (count === 0) throw new Error(`${file} is cut off`)
        at += count
      }
    } finally {
      closeSync(handle)
    }
    return codes
  }

  /** Opens a table to read single codes from; null when it isn't there. */
  open(material: Material): TableFile | null {
    const file = this.fileOf(material)
    return existsSync(file) ? new TableFile(openSync(file, 'r'), statSync(file).size) : null
  }

  /** Tells when a table was last of use. */
  touch(material: Material, now: number): void {
    utimesSync(this.fileOf(material), now / 1000, now / 1000)
  }

  /** Removes the tables that are unused for longest until the others fit in so many bytes, and last of all those that are `kept`. */
  trim(mostBytes: number, kept: readonly Material[] = []): void {
    // Where nothing could be written.
    if (!existsSync(this.folder)) return
    const keptFiles = new Set(kept.map((material) => this.fileOf(material)))
    const files = readdirSync(this.folder).map((name) => {
      const file = path.join(this.folder, name)
      const { size, mtimeMs } = statSync(file)
      return { file, size, used: mtimeMs, isKept: keptFiles.has(file) }
    })
    let total = files.reduce((sum, { size }) => sum + size, 0)
    // Kept files sort last, the others by age. With 140 bytes in files of 60, 50 and 30, oldest
    // first, and 100 allowed, only the 60 go.
    for (const { file, size } of files.sort((a, b) => Number(a.isKept) - Number(b.isKept) || a.used - b.used)) {
      if (total <= mostBytes) return
      rmSync(file)
      total -= size
    }
  }

  /**
   * The order of the pair counts: swapped armies would name another file, so materials should come
   * from `materialOf`.
   */
  private fileOf([first, second]: Material): string {
    return path.join(this.folder, `K${first}-K${second}`)
  }
}

export class TableFile {
  readonly size: number
  private readonly handle: number
  private readonly byte = new Uint8Array(1)

  constructor(handle: number, size: number) {
    this.handle = handle
    this.size = size
  }

  /**
   * `place` must be below `size`, as past the end no byte is read.
   */
  codeAt(place: number): number {
    readSync(this.handle, this.byte, 0, 1, place)
    return this.byte[0]!
  }

  close(): void {
    closeSync(this.handle)
  }
}
