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
