import { fork, type ChildProcess } from 'node:child_process'
import { availableParallelism, constants, setPriority } from 'node:os'
import path from 'node:path'
import { findCatalogEntryOf } from '@/rules/endings/catalog'
import { armiesOf } from '@/rules/endings/material-code'
import type { Position } from '@/rules/position'
import type { Core } from '../core/core'
import type { EndingMove } from './ending-move'
import type { MakeOrder } from './make-tables'
import { isSolvable, materialOf, materialsBelow, type Material } from './material'
import { TableFiles } from './table-files'
import { TableReader } from './table-reader'

/** As many bytes, and up to half a minute of three processors. */
const mostPositions = 90e6
const mostThreads = 3
/** Whoever comes later asks again when he looks at his position the next time. */
const mostWaiting = 4

/**
 * Positions with few pieces, whose outcome is known for certain: a material is solved when somebody first looks at it, one after
 * the other, and its tables are kept.
 */
export class EndingTables {
  private readonly folder: string
  private readonly mostBytes: number
  private readonly files: TableFiles
  private readonly reader: TableReader
  private readonly waiting: Material[] = []
  private readonly failed = new Set<string>()
  private maker: ChildProcess | null = null

  constructor(core: Core) {
    this.folder = path.join(core.settings.dataDir, 'endings')
    this.mostBytes = core.settings.endingSpace * 1e9
    this.files = new TableFiles(this.folder)
    this.reader = new TableReader(this.files, () => core.clock.now())
  }

  /** Whether it is one of those that people come for: `find` may still need its time, or leave it to an engine. */
  knows(position: Position): boolean {
    const { red, black } = armiesOf(position.board.flat())
    return isSolvable(red, black, mostPositions) || findCatalogEntryOf(position.board) !== null
  }

  /** All moves, the best first; null for a position that isn't among them, or not yet. */
  find(position: Position): readonly EndingMove[] | null {
    const { red, black } = armiesOf(position.board.flat())
    if (!this.mostBytes || !isSolvable(red, black, mostPositions)) return null
    const material = materialOf(red, black)
    if (![...materialsBelow(material), material].every((one) => this.files.has(one))) {
      this.order(material)
      return null
    }
    return this.reader.find(position)
  }

  close(): void {
    this.waiting.length = 0
    this.maker?.kill()
    this.reader.close()
  }

  private order(material: Material): void {
    const isKnown = this.failed.has(material.join()) || this.waiting.some((one) => one.join() === material.join())
    if (isKnown || this.waiting.length >= mostWaiting) return
    this.waiting.push(material)
    if (this.waiting.length === 1) this.makeNext()
  }

  private makeNext(): void {
    const [material] = this.waiting
    if (!material) {
      const done = this.maker
      this.maker = null
      done?.disconnect()
      return
    }
    const order: MakeOrder = { folder: this.folder, material, threads: Math.min(mostThreads, availableParallelism()) }
    this.maker ??= this.openMaker()
    this.maker.send(order)
  }

  /** A process of its own, since it makes way for everything else. */
  private openMaker(): ChildProcess {
    const maker = fork(path.join(import.meta.dirname, 'maker.mjs'), { execArgv: [] })
    if (maker.pid) setPriority(maker.pid, constants.priority.PRIORITY_BELOW_NORMAL)
    const goOn = (): void => {
      this.waiting.shift()
      this.reader.close()
      this.files.trim(this.mostBytes)
      this.makeNext()
    }
    maker.on('message', goOn)
    maker.on('error', (error) => console.error('[endings]', error))
    maker.on('exit', (code) => {
      if (this.maker !== maker) return
      this.maker = null
      const [material] = this.waiting
      if (!material) return
      console.error(`[endings] solving ${material.join(' against ')} has failed (${code})`)
      this.failed.add(material.join())
      goOn()
    })
    return maker
  }
}
