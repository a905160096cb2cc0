/*
 * Tells whether there is a network and of which kind, and passes changes on to handlers. The state
 * is worked out anew at each call, from the shell's word or else from the browser. Both
 * tellNetwork and the browser's events end in report, which compares the state as JSON with the
 * one before.
 */
import { callEach } from './faults'

export interface NetworkState {
  online: boolean
  /** "wifi", "none", "unknown"; for mobile data "4g", "3g", "2g" or "移动". */
  type: string
}

const connection = () => (typeof navigator === 'undefined' ? undefined : navigator.connection)

/** What a phone's shell says goes before what its web view guesses. */
let told: NetworkState | null = null

export function tellNetwork(state: NetworkState): void {
  told = state
  report()
}

export function network(): NetworkState {
  if (told) return told
  if (typeof navigator !== 'undefined' && navigator.onLine === false) return { online: false, type: 'none' }
  const type = connection()?.type
  if (type === 'none') return { online: false, type }
  if (type === 'wifi') return { online: true, type }
  // Browsers without this information land here too, and count as online.
  if (type !== 'cellular') return { online: true, type: 'unknown' }
  return { online: true, type: mobileNetwork() }
}

export function mobileNetwork(): string {
  // Only the end has to match: "slow-2g" gives "2g".
  return /[234]g$/.exec(connection()?.effectiveType ?? '')?.[0] ?? '移动'
}

const handlers = new Set<(state: NetworkState) => void>()
let before = ''

/** Browsers report the same change by several events. */
function report(): void {
  const state = network()
  const now = JSON.stringify(state)
  if (now === before) return
  before = now
  callEach(handlers, state)
}

export function watchNetwork(): void {
  // What holds at the start counts as known, so an event that changes nothing reaches no handler.
  before = JSON.stringify(network())
  window.addEventListener('online', report)
  window.addEventListener('offline', report)
  connection()?.addEventListener('change', report)
}

export function onNetwork(handler: (state: NetworkState) => void): () => void {
  // A set keeps a function once: without a wrapper of its own, a handler added twice would be gone
  // after the first removal.
  const own = (state: NetworkState) => handler(state)
  handlers.add(own)
  return () => handlers.delete(own)
}
