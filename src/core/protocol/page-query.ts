/** The part of a list that is asked for. */
export interface PageQuery {
  /** From 1. */
  page: number
  /** Rows on a page; each list has its own number for who doesn't say. */
  psize?: number
}
