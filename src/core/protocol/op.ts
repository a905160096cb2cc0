/** What an operation is asked with and what the `data` of its answer holds. */
export interface Op<Req = object, Res = unknown> {
  req: Req
  res: Res
}

/** Every name has its operation; those in `Typed` with their own fields. A name that isn't known doesn't compile. */
export type OpTable<Names extends string, Typed extends { [K in keyof Typed]: K extends Names ? Op<unknown> : never }> = {
  [N in Names]: N extends keyof Typed ? Typed[N] : Op
}
