import { appendFoulTrace, foulTraceKey } from '@/rules/judge/foul-trace'
import { stored } from '@/utils/stored'

const storedTrace = stored(foulTraceKey, {
  read: (value): string[] => (Array.isArray(value) ? value.map(String) : []),
})

/** Keeps why the judge decided as it did, for the diagnosis of a disputed game. */
export function traceFoul(text: string): void {
  storedTrace.write(appendFoulTrace(storedTrace.read(), text, Date.now()))
}

export function readFoulTrace(): string[] {
  return storedTrace.read()
}
