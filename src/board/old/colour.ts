/** Reads the colour forms that pages use, as `#rrggbb`; null for anything else. */
export function readColour(text: string | null | undefined): string | null {
  const trimmed = text?.trim().toLowerCase() ?? ''
  if (/^#[0-9a-f]{6}$/.test(trimmed)) return trimmed
  if (/^#[0-9a-f]{3}$/.test(trimmed)) return trimmed.replace(/[0-9a-f]/g, '$&$&')
  const channels = /^rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)/.exec(trimmed)
  if (!channels) return null
  return `#${channels.slice(1).map((channel) => (Number(channel) & 255).toString(16).padStart(2, '0')).join('')}`
}
