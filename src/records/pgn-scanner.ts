/**
 * Cuts PGN text into tokens and reports where they stand. A caller runs next() until it returns
 * false, and reads kind, start and end before calling again, since they are overwritten. Text
 * outside brackets, comments and parentheses forms words, which end at a blank or at one of the
 * bracket signs or a semicolon.
 */
export type PgnTokenKind = 'bracket' | 'comment' | 'open' | 'close' | 'word'

/**
 * The names must stand in the order of the signs in the string.
 */
const [openBrace, closeBrace, openParen, closeParen, openBracket, closeBracket, semicolon] =
  Array.from('{}()[];', (sign) => sign.charCodeAt(0))

function isBlank(code: number): boolean {
  return code <= 32 || code === 0xa0 || code === 0x3000 || code === 0xfeff
}

function isSign(code: number): boolean {
  return code === openBrace || code === closeBrace || code === openParen || code === closeParen ||
    code === openBracket || code === closeBracket || code === semicolon
}

/** Goes from token to token and copies nothing: a file may hold thousands of games. */
export class PgnScanner {
  kind: PgnTokenKind = 'word'
  /** What the token holds, without its brackets. */
  start = 0
  end = 0
  /** Where the next token is looked for. */
  at: number
  private readonly text: string
  private readonly limit: number

  constructor(text: string, from = 0, limit = text.length) {
    this.text = text
    this.at = from
    this.limit = limit
  }

  next(): boolean {
    const { text, limit } = this
    let at = this.at
    let code = text.charCodeAt(at)
    // Closing signs without an opening one are passed over like blanks.
    while (at < limit && (isBlank(code) || code === closeBrace || code === closeBracket)) code = text.charCodeAt(++at)
    if (at >= limit) {
      this.at = limit
      return false
    }
    if (code === openBracket) return this.found('bracket', at + 1, this.endAt(']', at), 1)
    if (code === openBrace) return this.found('comment', at + 1, this.endAt('}', at), 1)
    if (code === openParen) return this.found('open', at, at + 1)
    if (code === closeParen) return this.found('close', at, at + 1)
    // The line break stays unread, and the next call skips it as a blank.
    if (code === semicolon) return this.found('comment', at + 1, this.lineEnd(at))
    const start = at
    while (at < limit && !isBlank(code) && !isSign(code)) code = text.charCodeAt(++at)
    return this.found('word', start, at)
  }

  private found(kind: PgnTokenKind, start: number, end: number, closingLength = 0): true {
    this.kind = kind
    this.start = start
    this.end = end
    // Without a closing sign, end is the limit and at goes one past it; next() therefore tests
    // with >= and sets at back.
    this.at = end + closingLength
    return true
  }

  private endAt(sign: string, from: number): number {
    // Comments don't nest: {a {b} c} gives the note "a {b" and then the word c.
    const end = this.text.indexOf(sign, from)
    return end < 0 ? this.limit : end
  }

  private lineEnd(from: number): number {
    let at = from
    while (at < this.limit && this.text[at] !== '\n' && this.text[at] !== '\r') at += 1
    return at
  }
}
