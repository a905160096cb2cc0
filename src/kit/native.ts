/** What only some phones have. Whoever uses such a service adds its operations here by declaration merging. */
export interface Plugins {}

type Known = { [K in keyof Plugins]?: Plugins[K] | null }

declare global {
  interface Window {
    /** Filled by a test before the page loads. */
    kitStandIns?: Known
  }
}

const standIns: Known = __TEST_HOOKS__ && typeof window !== 'undefined' ? { ...window.kitStandIns } : {}
let known = standIns

/** For a phone's shell, before anybody asks. */
export function bringPlugins(plugins: Known): void {
  known = { ...plugins, ...standIns }
}

/** Null where the shell lacks the plugin; a browser has none. */
export function native<K extends keyof Plugins>(name: K): Plugins[K] | null {
  const found: Plugins[K] | null | undefined = known[name]
  return found ?? null
}
