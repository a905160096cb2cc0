/** About how wide a text of 11 px is drawn, in px. */
export function estimateLabelWidth(text: string): number {
  return [...text].reduce((width, char) => width + (char > 'ÿ' ? 11 : 6.6), 0)
}
