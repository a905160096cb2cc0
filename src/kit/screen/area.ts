import { callEach } from '@/kit/faults'

const resized = new Set<() => void>()

/** The part of the window that belongs to the app; null where there is no document. */
export function appArea(): HTMLElement | null {
  return typeof document === 'undefined' ? null : document.getElementById('app')
}

export function onResize(handler: () => void): () => void {
  const own = () => handler()
  resized.add(own)
  return () => resized.delete(own)
}

export function reportResize(): void {
  callEach(resized)
}
