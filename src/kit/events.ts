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
