const length = 11

export function isWhole(digits: string): boolean {
  return digits.length === length
}

export function isMobile(digits: string): boolean {
  return /^1[3-9]\d{9}$/.test(digits)
}

/** What the user typed or pasted, without blanks and the country's number. */
export function mobileDigits(text: string): string {
  const digits = text.replace(/\D/g, '')
  return (digits.length > length ? digits.replace(/^86/, '') : digits).slice(0, length)
}

/** 138 0013 8000 */
export function grouped(digits: string): string {
  return [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7)].filter(Boolean).join(' ')
}

/** 138******00; a number of another length stays whole. */
export function masked(mobile: string): string {
  const number = mobile.trim()
  return isWhole(number) ? `${number.slice(0, 3)}******${number.slice(-2)}` : number
}

/** Where the caret stands behind so many digits of a grouped number. */
export function caretAfter(digits: number): number {
  return digits + (digits > 3 ? 1 : 0) + (digits > 7 ? 1 : 0)
}
