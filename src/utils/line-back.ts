import { toast } from '@/kit/dialogs'
import { emit, on } from '@/kit/events'

const eventLineBack = 'line-back'

declare module '@/kit/events' {
  interface AppEvents {
    /** The service can be asked again: whatever has failed meanwhile may be tried anew. */
    'line-back': undefined
  }
}

/** From the first call without an answer until the service is there again. */
let lost = false

export function isLineLost(): boolean {
  return lost
}

/** After a tap on what asks the service: where nothing can come of it, it would seem to do nothing. */
export function tellLostLine(): void {
  if (lost) toast('网络还没有恢复，恢复后自动加载')
}

export function markLineLost(): void {
  lost = true
}

export function subscribeLineBack(handler: () => void): () => void {
  return on(eventLineBack, handler)
}

export function emitLineBack(): void {
  lost = false
  emit(eventLineBack, undefined)
}
