/** What takes a moment to read: a thousand times more would keep everybody waiting. */
const most = { '[{,': 100_000, '&': 1000 }

/** Whether a text, however short its parts, falls into too many of them. Pictures are long, but one part each. */
export function isTangled(text: string, marks: keyof typeof most): boolean {
  if (text.length <= most[marks]) return false
  const codes = [...marks].map((mark) => mark.charCodeAt(0))
  const [first, second = first, third = first] = codes
  let left = most[marks]
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    if ((code === first || code === second || code === third) && --left < 0) return true
  }
  return false
}
