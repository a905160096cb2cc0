import { EventEmitter } from '@/core/event-emitter'
import { callEach } from './faults'

/** Every owner adds its event names and payloads by declaration merging. */
export interface AppEvents {}

const bus = new EventEmitter<AppEvents>()

export function on<K extends keyof AppEvents>(name: K, handler: (payload: AppEvents[K]) => void): () => void {
  return bus.on(name, (payload) => callEach([handler], payload))
}

/** Calls the handlers at once, in the order they came. */
export function emit<K extends keyof AppEvents>(name: K, payload: AppEvents[K]): void {
  bus.emit(name, payload)
}

export interface PushMessage {
  /** "click": the user opened it; "receive": it came while the app was open. */
  type: 'click' | 'receive'
  /** As it was delivered: an object, or its JSON text. */
  payload: unknown
}

const pushHandlers = new Set<(message: PushMessage) => void>()
const early: PushMessage[] = []

/** A message that started the app waits for the first handler. */
export function onPush(handler: (message: PushMessage) => void): () => void {
  const own = (message: PushMessage) => handler(message)
  pushHandlers.add(own)
  for (const message of early.splice(0)) callEach([own], message)
  return () => pushHandlers.delete(own)
}

/** For the platform: a browser gets none. */
export function deliverPush(message: PushMessage): void {
  if (pushHandlers.size === 0) early.push(message)
  else callEach(pushHandlers, message)
}
