/** A way that leads on from a tab. */
export interface TabEntry {
  name: string
  /** What there is behind it. */
  note?: string
  value?: string
  /** A picture under "static"; one without a ground of its own stands on a coloured one. */
  icon?: string
  tint?: 'purple' | 'green' | 'yellow' | 'indigo'
  /** The class of a sign that stands on a piece. */
  glyph?: string
  /** The piece is red. */
  game?: boolean
  target: string
  shown?: boolean
}

export function shownEntries(entries: readonly TabEntry[]): TabEntry[] {
  return entries.filter(({ shown = true }) => shown)
}
