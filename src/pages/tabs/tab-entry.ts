/** A way that leads on from a tab. */
export interface TabEntry {
  name: string
  /** What there is behind it. */
  note?: string
  /** The class of the sign on its piece. */
  glyph: string
  /** The piece is red. */
  game?: boolean
  target: string
  shown?: boolean
}

export function shownEntries(entries: readonly TabEntry[]): TabEntry[] {
  return entries.filter(({ shown = true }) => shown)
}
