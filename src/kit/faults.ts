type Sink = (error: unknown, kind: 'app' | 'rejection') => void

let sink: Sink = (error) => console.error(error)

export function setFaultSink(next: Sink): void {
  sink = next
}

/** For failures that must not stop what goes on around them. */
export function reportFault(error: unknown, kind: 'app' | 'rejection' = 'app'): void {
  try {
    sink(error, kind)
  } catch (failure) {
    console.error(failure, error)
  }
}

/** Runs the handlers in their order; one that throws doesn't keep the next from running. */
export function callEach<T extends unknown[]>(handlers: Iterable<(...values: T) => void>, ...values: T): void {
  for (const handler of [...handlers]) {
    try {
      handler(...values)
    } catch (error) {
      reportFault(error)
    }
  }
}
