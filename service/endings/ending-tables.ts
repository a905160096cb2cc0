import { fork, type ChildProcess } from 'node:child_process'
import { availableParallelism } from 'node:os'
import path from 'node:path'
import { armiesOf } from '@/rules/endings/material-code'
import type { Position } from '@/rules/position'
import type { Core } from '../core/core'
import { classicMaterials, isClassic } from './classic-materials'
import type { EndingMove } from './ending-move'
import type { MakeOrder } from './make-tables'
import { isSolvable, materialOf, materialsBelow, positionBound, type Material } from './material'
import { TableFiles } from './table-files'
import { TableReader } from './table-reader'

/** As many bytes, and up to half a minute of three processors. The classic endings may have more. */
const mostPositions = 90e6
const mostThreads = 3
/** Whoever comes later asks again when he looks at his position the next time. */
const mostWaiting = 4

/**
 * Positions with few pieces, whose outcome is known for certain: a material is solved when somebody first looks at it, and its
 * tables are kept. Whoever looks at a classic ending will look at others, so all of them are solved while nobody waits.
 */
export class EndingTables {
  private readonly core: Core
  private readonly folder: string
  private readonly mostBytes: number
  /** Of the classic endings, which stay; none where there isn't room for all. */
  private readonly kept: readonly Material[]
  private readonly files: TableFiles
  private readonly reader: TableReader
  private waiting: Material[] = []
  /** What is made while nobody waits; null until somebody looks at a classic ending. */
  private unasked: Material[] | null = null
  /** The table in work. */
  private making: Material | null = null
  private readonly failed = new Set<string>()
  private maker: ChildProcess | null = null

  constructor(core: Core) {
    this.core = core
    this.folder = path.join(core.settings.dataDir, 'endings')
    this.mostBytes = core.settings.endingSpace * 1e9
    const classicBytes = classicMaterials.reduce((sum, material) => sum + positionBound(material), 0)
    this.kept = classicBytes <= this.mostBytes ? classicMaterials : []
    this.files = new TableFiles(this.folder)
    this.reader = new TableReader(this.files, () => core.clock.now())
  }

  /** Whether it is one of those that people come for: `find` may still need its time, or leave it to an engine. */
  knows(position: Position): boolean {
    const material = materialIn(position)
    return isClassic(material) || isSolvable(material, mostPositions)
  }

  /** All moves, the best first; null for a position that isn't among them, or not yet. */
  find(position: Position): readonly EndingMove[] | null {
    const material = materialIn(position)
    const isKept = this.kept.length > 0 && isClassic(material)
    if (!this.mostBytes || !(isKept || isSolvable(material, mostPositions))) return null
    if (isKept) this.unasked ??= [...this.kept]
    const isMissing = this.missingFor(material) !== null
    if (isMissing && this.waiting.length < mostWaiting && !this.waiting.some((one) => one.join() === material.join())) this.waiting.push(material)
    if (!this.making) this.makeNext()
    return isMissing ? null : this.reader.find(position)
  }

  close(): void {
    this.waiting = []
    this.unasked = []
    this.making = null
    this.maker?.kill()
    this.maker = null
    this.reader.close()
  }

  /** The table that has to be made next for a material; null when all that its moves can lead to is there. */
  private missingFor(material: Material): Material | null {
    const smaller = materialsBelow(material).find((one) => !this.files.has(one))
    if (smaller) return this.missingFor(smaller)
    return this.files.has(material) ? null : material
  }

  /** One table after the other: whoever needs a small one waits for one large one at most. */
  private makeNext(): void {
    this.making = this.nextTable()
    if (!this.making) {
      const done = this.maker
      this.maker = null
      done?.disconnect()
      return
    }
    const order: MakeOrder = {
      folder: this.folder, material: this.making, threads: Math.min(mostThreads, availableParallelism()), isAwaited: this.waiting.length > 0,
    }
    this.maker ??= this.openMaker()
    this.maker.send(order)
  }

  private nextTable(): Material | null {
    if (this.core.disk.isLow) return null
    const needs = this.waiting.flatMap((material) => {
      const table = this.missingFor(material)
      return table && !this.failed.has(table.join()) ? [{ material, table }] : []
    })
    this.waiting = needs.map(({ material }) => material)
    const [next] = needs.map(({ table }) => table).sort((one, other) => positionBound(one) - positionBound(other))
    if (next) return next
    while (this.unasked?.length) {
      const table = this.missingFor(this.unasked.shift()!)
      if (table && !this.failed.has(table.join())) return table
    }
    return null
  }

  /** A process of its own, since long work makes way for everything else. */
  private openMaker(): ChildProcess {
    const maker = fork(path.join(import.meta.dirname, 'maker.mjs'), { execArgv: [] })
    const goOn = (): void => {
      this.reader.close()
      this.files.trim(this.mostBytes, this.kept)
      this.makeNext()
    }
    maker.on('message', () => {
      // It may have told of a table just before it was closed.
      if (this.maker === maker) goOn()
    })
    maker.on('error', (error) => console.error('[endings]', error))
    maker.on('exit', (code) => {
      if (this.maker !== maker) return
      this.maker = null
      if (!this.making) return
      console.error(`[endings] solving ${this.making.join(' against ')} has failed (${code})`)
      this.failed.add(this.making.join())
      goOn()
    })
    return maker
  }
}

function materialIn({ board }: Position): Material {
  const { red, black } = armiesOf(board.flat())
  return materialOf(red, black)
}
