import { emit, on } from '@/kit/events'

const eventLineBack = 'line-back'

declare module '@/kit/events' {
  interface AppEvents {
    /** The service can be asked again: whatever has failed meanwhile may be tried anew. */
    'line-back': undefined
  }
}

export function subscribeLineBack(handler: () => void): () => void {
  return on(eventLineBack, handler)
}

export function emitLineBack(): void {
  emit(eventLineBack, undefined)
}
