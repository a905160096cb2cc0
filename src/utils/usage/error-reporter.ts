/*
 * Turns whatever was thrown into a short message and stack and hands them to the given send
 * function. A report is first remembered, then dropped if it is a harmless rejection, then offered
 * to heal, and only after that checked against the limits. So the recent list and heal also get
 * messages that the limits hold back.
 */
import { record } from '@/core/json'
import type { UsageFields } from './usage-tracker'

/** Where an error was caught. */
export type ErrorKind = 'app' | 'rejection' | 'view'

/**
 * For an error repeated in a row, ts is the time of its latest occurrence.
 */
export interface RecentError {
  ts: number
  kind: ErrorKind
  message: string
}

interface ErrorReporterOptions {
  now(): number
  send(fields: UsageFields): void
  /** The page on top, "" when there is none. */
  topRoute(): string
  /** Is told every message: some have a cure. */
  heal(message: string): void
}

/**
 * Counted over the whole life of a reporter; the count is never reset.
 */
const mostReports = 30
const restMs = 300_000
const mostRecent = 3

/** Media that a page stopped before they began: nobody misses anything. */
const benignRejectionPattern =
  /interrupted by a call to pause\(\)|The element has no supported sources|no supported source was found|Cannot (resume|suspend) a (context that has been closed|closed AudioContext)/i

/** Reports errors, but never a flood of them. */
export class ErrorReporter {
  /** The last three, oldest first. */
  readonly recent: RecentError[] = []
  private readonly options: ErrorReporterOptions
  /**
   * Holds only keys that were let through, so mostReports bounds its size too.
   */
  private readonly reportedAt = new Map<string, number>()
  private reports = 0

  constructor(options: ErrorReporterOptions) {
    this.options = options
  }

  report(kind: ErrorKind, error: unknown, extra: UsageFields = {}): void {
    const { message, stack } = describe(error)
    this.remember(kind, message)
    if (kind === 'rejection' && benignRejectionPattern.test(message)) return
    this.options.heal(message)
    // The kind is part of the key, so the same message is limited separately for 'app' and 'view'.
    if (this.isLimited(`${kind}:${message}`.slice(0, 200))) return
    // Fields in extra come last and win over those of the same name.
    this.options.send({ kind, message, stack, route: this.options.topRoute(), ...extra })
  }

  private remember(kind: ErrorKind, message: string): void {
    const ts = this.options.now()
    const last = this.recent.at(-1)
    if (last?.kind === kind && last.message === message) last.ts = ts
    else this.recent.push({ ts, kind, message })
    // Changed in place, because report-error.ts hands out this very array.
    if (this.recent.length > mostRecent) this.recent.shift()
  }

  private isLimited(key: string): boolean {
    const now = this.options.now()
    // Held-back repeats don't renew the time, so they can't prolong the rest. An unknown key
    // counts as last sent at -Infinity and passes this check.
    if (this.reports >= mostReports || now - (this.reportedAt.get(key) ?? -Infinity) < restMs) return true
    this.reportedAt.set(key, now)
    this.reports++
    return false
  }
}

function describe(error: unknown): { message: string; stack: string } {
  if (error instanceof Error) return cut(error.message, error.stack)
  if (typeof error !== 'object' || error === null) return cut(String(error ?? ''))
  const fields = record(error)
  const told = [fields.errMsg, fields.message, fields.msg].find((text) => typeof text === 'string' && text !== '')
  return cut(`${told ?? ''} ${jsonOf(error)}`.trim(), fields.stack)
}

function cut(message: string, stack?: unknown): { message: string; stack: string } {
  return { message: message.slice(0, 300) || 'unknown', stack: typeof stack === 'string' ? stack.slice(0, 500) : '' }
}

function jsonOf(value: object): string {
  try {
    // JSON.stringify returns undefined, without throwing, when the object's toJSON does.
    return JSON.stringify(value) ?? ''
  } catch {
    return '[unserializable object]'
  }
}
