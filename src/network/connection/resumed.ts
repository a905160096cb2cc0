import { emit, on } from '@/kit/events'

const eventConnectorResumed = 'connector-resumed'

declare module '@/kit/events' {
  interface AppEvents {
    /** The connection is back and the session entered again: whoever was in a room or a chat joins anew. */
    'connector-resumed': undefined
  }
}

export function subscribeResumed(handler: () => void): () => void {
  return on(eventConnectorResumed, handler)
}

export function emitResumed(): void {
  emit(eventConnectorResumed, undefined)
}
