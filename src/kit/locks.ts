/** Waits until no other window of the app runs something under this name. */
export async function alone(name: string, run: () => Promise<void>): Promise<void> {
  if (typeof navigator !== 'undefined' && navigator.locks) await navigator.locks.request(name, run)
  else await run()
}
