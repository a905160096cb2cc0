/** A row of a tab that opens a page. */
export interface TabEntry {
  name: string
  /** What there is behind it. */
  note?: string
  value?: string
  /** A picture under "static", or the class of a sign. */
  icon?: string
  glyph?: string
  /** Drawings without a ground of their own stand on a coloured one. */
  tint?: 'purple' | 'green' | 'yellow' | 'indigo' | 'red'
  target: string
  shown?: boolean
}
