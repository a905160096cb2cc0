export type Handler<T> = (payload: T) => void

/** Events and their payloads are named by the type argument, so that a misspelt name doesn't compile. */
export class EventEmitter<Events extends object = Record<string, unknown>> {
  private readonly handlers = new Map<keyof Events, Set<Handler<never>>>()

  on<K extends keyof Events>(name: K, handler: Handler<Events[K]>): () => void {
    const known = this.handlers.get(name) ?? new Set<Handler<never>>()
    known.add(handler)
    this.handlers.set(name, known)
    return () => this.off(name, handler)
  }

  /** Without a name everything goes, without a handler all of that name. */
  off<K extends keyof Events>(name?: K, handler?: Handler<Events[K]>): void {
    if (name === undefined || name === '') return this.handlers.clear()
    const known = this.handlers.get(name)
    if (handler) known?.delete(handler)
    if (!handler || known?.size === 0) this.handlers.delete(name)
  }

  emit<K extends keyof Events>(name: K, payload: Events[K]): void {
    const known = this.handlers.get(name) as Set<Handler<Events[K]>> | undefined
    for (const handler of [...(known ?? [])]) handler(payload)
  }
}
