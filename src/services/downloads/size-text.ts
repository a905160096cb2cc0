/** Of a size in MB: small ones with a decimal, and none as nothing. */
export function sizeText(size: number): string {
  if (size >= 1024) return `${(size / 1024).toFixed(1)}GB`
  return size < 10 ? `${Math.max(0.1, size).toFixed(1)}MB` : `${Math.round(size)}MB`
}
