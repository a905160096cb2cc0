declare global {
  /** What happened to the boards of this run, for a look from the console. */
  var __velkBoardInitTrace: string[] | undefined
}

const kept = 50

export function traceBoardStart(hostId: string, step: string): void {
  globalThis.__velkBoardInitTrace = [...(globalThis.__velkBoardInitTrace ?? []), `${hostId}:${step}`].slice(-kept)
}
