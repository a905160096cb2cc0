/** So many letters and digits that nobody can guess. */
export function randomText(length: number): string {
  return Array.from(crypto.getRandomValues(new Uint32Array(length)), (number) => (number % 36).toString(36)).join('')
}
