/**
 * Gets text and numbers out of raw bytes for the record readers. Both string readers end in
 * textOfUnits, which converts 8192 units at a time.
 */
const unitsPerCall = 8192

/** A call takes only so many arguments, so a long text is put together from pieces. */
export function textOfUnits(units: Uint8Array | Uint16Array): string {
  const pieces: string[] = []
  for (let i = 0; i < units.length; i += unitsPerCall) {
    // A surrogate pair cut in two between pieces is whole again after the join.
    pieces.push(Reflect.apply(String.fromCharCode, null, units.subarray(i, i + unitsPerCall)))
  }
  return pieces.join('')
}

/** 0 when the four bytes aren't all there. */
export function readInt32LE(bytes: Uint8Array, offset: number): number {
  if (offset < 0 || offset + 4 > bytes.length) return 0
  // The shift by 24 reaches the sign bit, so fe ff ff ff reads as -2.
  return bytes[offset] | (bytes[offset + 1] << 8) | (bytes[offset + 2] << 16) | (bytes[offset + 3] << 24)
}

export function readLatin1(bytes: Uint8Array, offset: number, length: number): string {
  return textOfUnits(bytes.subarray(offset, offset + length))
}

export function readUtf16LE(bytes: Uint8Array, offset: number, byteLength: number, stopAtZero: boolean): string {
  const end = Math.min(offset + byteLength, bytes.length)
  // An odd last byte is left out, and an offset past the end gives no units.
  const units = new Uint16Array(Math.max(0, Math.floor((end - offset) / 2)))
  let count = 0
  for (; count < units.length; count += 1) {
    const at = offset + 2 * count
    units[count] = bytes[at] | (bytes[at + 1] << 8)
    // Leaves before the count goes up, so the zero isn't part of the text.
    if (stopAtZero && units[count] === 0) break
  }
  return textOfUnits(units.subarray(0, count))
}
