/** Plugins of our own in the phone shells. Whoever uses another one adds its operations here by declaration merging. */
export interface Plugins {
  Shell: {
    keepScreenOn(on: boolean): Promise<void>
  }
}

type StandIns = { [K in keyof Plugins]?: Plugins[K] | null }

declare global {
  interface Window {
    /** Filled by a test before the page loads. */
    kitStandIns?: StandIns
  }
}

const standIns: StandIns = __TEST_HOOKS__ && typeof window !== 'undefined' ? { ...window.kitStandIns } : {}

/** Null where the shell lacks the plugin; a browser has none. */
export function native<K extends keyof Plugins>(name: K): Plugins[K] | null {
  const found: Plugins[K] | null | undefined = standIns[name]
  return found ?? null
}
