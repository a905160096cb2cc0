import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'

const loads = new Map<string, Promise<unknown>>()
const failures = new Map<string, number>()

/**
 * One of the drawing engines, each a file of its own that is fetched when it is first needed. Browsers remember
 * a module that failed to load, so another try takes a fresh address.
 */
export function loadVendorScript<Engine>(fileName: string): Promise<Engine>
export function loadVendorScript(fileName: string): Promise<unknown> {
  const running = loads.get(fileName)
  if (running) return running
  const failed = failures.get(fileName) ?? 0
  const address = `${import.meta.env.BASE_URL}static/libs/${fileName}${failed ? `?again=${failed}` : ''}`
  const load = import(/* @vite-ignore */ address).catch((error: unknown) => {
    loads.delete(fileName)
    failures.set(fileName, failed + 1)
    throw error
  })
  loads.set(fileName, load)
  return load
}

/** The engine as soon as the network lets it through; null when nobody wants it any more. */
export async function awaitVendorScript<Engine>(fileName: string, unwanted: AbortSignal): Promise<Engine | null> {
  for (let delay = 250; !unwanted.aborted; delay = Math.min(4 * delay, 4000)) {
    try {
      return await loadVendorScript<Engine>(fileName)
    } catch {
      await pause(systemClock, delay)
    }
  }
  return null
}
