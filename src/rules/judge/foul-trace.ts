/** Under this key the app keeps the lines of the judge's trace, oldest first. */
export const foulTraceKey = '__velk_foulTrace__'

const traceLimit = 400

/** The trace with one more line, headed by the time of day in UTC. */
export function appendFoulTrace(lines: readonly string[], text: string, now: number): string[] {
  const time = new Date(now).toISOString().slice(11, 23)
  return [...lines, `${time} ${text}`].slice(-traceLimit)
}
