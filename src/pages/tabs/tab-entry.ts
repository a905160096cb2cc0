/** A way that leads on from a tab. */
export interface TabEntry {
  name: string
  /** What there is behind it. */
  note?: string
  value?: string
  /** A picture under "static", or the class of a sign. */
  icon?: string
  glyph?: string
  /** Drawings without a ground of their own stand on a coloured one, or on a piece: red for games, black for what one learns from them. */
  tint?: 'purple' | 'green' | 'yellow' | 'indigo' | 'red' | 'game' | 'study'
  target: string
  shown?: boolean
}

export function shownEntries(entries: readonly TabEntry[]): TabEntry[] {
  return entries.filter(({ shown = true }) => shown)
}
