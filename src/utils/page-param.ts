/** The text of a parameter of a page's address; "" for a missing one. */
export function safeDecodeParam(value: string | null | undefined): string {
  return safeDecodeURIComponent(value ?? '')
}

/** A text that was never encoded stays as it is. */
export function safeDecodeURIComponent(encoded: string): string {
  try {
    return decodeURIComponent(encoded)
  } catch {
    return encoded
  }
}
