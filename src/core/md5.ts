/**
 * Computes MD5 in plain TypeScript. The text becomes UTF-8 bytes, then padded little-endian words,
 * and each block of 16 words goes through 64 steps that update four 32-bit state words. Those
 * words, written low byte first, are the digest.
 */
const shifts = [7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21]
const sines = Array.from({ length: 64 }, (_, i) => Math.floor(Math.abs(Math.sin(i + 1)) * 2 ** 32))

/** The digest of the text's UTF-8 bytes, as 32 lower-case hexadecimal digits. */
export function md5(text: string): string {
  const words = padded(utf8Bytes(text))
  let [a, b, c, d] = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476]
  for (let block = 0; block < words.length; block += 16) {
    let [p, q, r, s] = [a, b, c, d]
    for (let i = 0; i < 64; i++) {
      const round = i >> 4
      const [mixed, at] = mix(round, i, q, r, s)
      // The sum stays exact as a double; `| 0` then wraps it to 32 bits.
      const sum = (p + mixed + (sines[i] ?? 0) + (words[block + at] ?? 0)) | 0
      // Four shifts per round, used in turn: step 17 is in round 1 and takes `shifts[5]`, 9.
      const by = shifts[round * 4 + (i & 3)] ?? 0
      ;[p, q, r, s] = [s, (q + ((sum << by) | (sum >>> (32 - by)))) | 0, q, r]
    }
    ;[a, b, c, d] = [(a + p) | 0, (b + q) | 0, (c + r) | 0, (d + s) | 0]
  }
  return [a, b, c, d].map(littleEndianHex).join('')
}

/**
 * Gives the round's bit function and the index of the message word that the step reads; `& 15`
 * keeps it within the block.
 */
function mix(round: number, i: number, b: number, c: number, d: number): [value: number, word: number] {
  if (round === 0) return [(b & c) | (~b & d), i]
  if (round === 1) return [(d & b) | (~d & c), (5 * i + 1) & 15]
  if (round === 2) return [b ^ c ^ d, (3 * i + 5) & 15]
  return [c ^ (b | ~d), (7 * i) & 15]
}

/** The bytes as little-endian words, filled up to whole blocks with the length in bits at the end. */
function padded(bytes: number[]): Int32Array {
  // Leaves room for the 0x80 byte and the 8 length bytes: 55 bytes fit into 16 words, 56 need 32.
  const words = new Int32Array(((bytes.length + 8) >> 6) * 16 + 16)
  for (const [i, byte] of [...bytes, 0x80].entries()) words[i >> 2] = (words[i >> 2] ?? 0) | (byte << ((i & 3) * 8))
  words[words.length - 2] = bytes.length << 3
  // The upper half of the bit length, which the shift by 3 above pushes out of 32 bits.
  words[words.length - 1] = bytes.length >>> 29
  return words
}

function utf8Bytes(text: string): number[] {
  const bytes: number[] = []
  for (const char of text) {
    const point = char.codePointAt(0) ?? 0
    // A lone surrogate has no UTF-8 form and is written as U+FFFD.
    const code = point >= 0xd800 && point < 0xe000 ? 0xfffd : point
    if (code < 0x80) bytes.push(code)
    else if (code < 0x800) bytes.push(0xc0 | (code >> 6), tail(code))
    else if (code < 0x10000) bytes.push(0xe0 | (code >> 12), tail(code >> 6), tail(code))
    else bytes.push(0xf0 | (code >> 18), tail(code >> 12), tail(code >> 6), tail(code))
  }
  return bytes
}

function tail(bits: number): number {
  return 0x80 | (bits & 0x3f)
}

function littleEndianHex(word: number): string {
  return [0, 8, 16, 24].map((by) => ((word >>> by) & 0xff).toString(16).padStart(2, '0')).join('')
}
