/** What takes a moment to read: a thousand times more would keep everybody waiting. */
const most = { '[{,': 100_000, '&': 1000 }

/** Whether a text, however short its parts, falls into too many of them. Pictures are long, but one part each. */
export function isTangled(text: string, marks: keyof typeof most): boolean {
  if (text.length <= most[marks]) return false
  let left = most[marks]
  for (const mark of marks) {
    for (let at = text.indexOf(mark); at >= 0; at = text.indexOf(mark, at + 1)) if (--left < 0) return true
  }
  return false
}
