/*
 * Gives each command the next number and sends it to the sink with the recent log and a
 * checkpoint, so that a reader can overcome skipped messages. write does nothing until open has
 * set a sink. Counts of written and repeated commands are kept beside this and only feed the
 * figures of load.
 */
import type { Clock } from '@/core/clock'
import type { BoardCheckpoint, BoardCommand, BoardCommandMessage, BoardCommandType, BoardStateEntry } from './command'

export type BoardSink = (message: BoardCommandMessage) => void

export interface ChannelLoad {
  total: number
  byType: Partial<Record<BoardCommandType, number>>
  dedupByType: Partial<Record<BoardCommandType, number>>
  dedupTotal: number
  dedupRate: string
  elapsedMs: number
  ratePerSec: number
}

/**
 * More than one view update brings: the carrier delivers only the last message of an update, and a move that is
 * missing from its log would jump instead of sliding.
 */
const logLength = 32

/**
 * Tells apart writers made in the same millisecond; the time in the epoch tells them apart when
 * this counter has begun anew.
 */
let writers = 0

/** Numbers a board's commands and hands each on with those before it and a checkpoint. */
export class CommandWriter {
  private readonly clock: Clock
  private readonly epoch: string
  private sink: BoardSink | null = null
  private seq = 0
  private log: BoardCommand[] = []
  private written = new Map<BoardCommandType, number>()
  private repeated = new Map<BoardCommandType, number>()
  private startedAt = 0

  constructor(clock: Clock) {
    this.clock = clock
    this.epoch = `${++writers}.${clock.now()}`
  }

  open(sink: BoardSink): void {
    this.sink = sink
  }

  close(): void {
    this.sink = null
  }

  write(entry: BoardStateEntry, checkpoint: (seq: number) => BoardCheckpoint | null): void {
    // No number is used up while the sink is closed, so the sequence has no hole when it opens.
    if (!this.sink) return
    this.seq += 1
    // A new array each time, so messages already sent keep their own log. At number 40 it holds 9
    // to 40.
    this.log = [...this.log, { ...entry, seq: this.seq }].slice(-logLength)
    count(this.written, entry.type)
    this.startedAt ||= this.clock.now()
    // The checkpoint is made after counting up and gets the number of the command it travels with.
    this.sink({ seq: this.seq, epoch: this.epoch, log: this.log, checkpoint: checkpoint(this.seq) })
  }

  countRepeat(type: BoardCommandType): void {
    count(this.repeated, type)
  }

  /**
   * With 30 written and 10 repeated, dedupRate is 10 / 40, or 25%. Those 30 within 2000 ms give a
   * ratePerSec of 15. Before the first write, both rates are 0.
   */
  load(): ChannelLoad {
    const total = sum(this.written)
    const dedupTotal = sum(this.repeated)
    const elapsedMs = this.startedAt ? this.clock.now() - this.startedAt : 0
    return {
      total,
      byType: Object.fromEntries(this.written),
      dedupByType: Object.fromEntries(this.repeated),
      dedupTotal,
      dedupRate: `${Math.round((dedupTotal / (total + dedupTotal || 1)) * 1000) / 10}%`,
      elapsedMs,
      ratePerSec: elapsedMs ? Math.round((total / elapsedMs) * 100_000) / 100 : 0,
    }
  }

  /**
   * Leaves seq and log alone, because readers depend on unbroken numbers.
   */
  resetLoad(): void {
    this.written.clear()
    this.repeated.clear()
    this.startedAt = 0
  }
}

function count(counts: Map<BoardCommandType, number>, type: BoardCommandType): void {
  counts.set(type, (counts.get(type) ?? 0) + 1)
}

function sum(counts: Map<BoardCommandType, number>): number {
  return [...counts.values()].reduce((total, each) => total + each, 0)
}
