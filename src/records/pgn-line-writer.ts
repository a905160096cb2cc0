const maxColumns = 78

/** Chinese characters take two columns. */
export function displayWidth(text: string): number {
  let width = 0
  for (let i = 0; i < text.length; i += 1) width += text.charCodeAt(i) > 255 ? 2 : 1
  return width
}

/** Fills lines with tokens that are never broken. */
export class PgnLineWriter {
  private readonly lines: string[] = []
  private line = ''
  private prefix = ''

  push(token: string): void {
    const text = this.prefix + token
    this.prefix = ''
    if (this.line && displayWidth(this.line) + 1 + displayWidth(text) > maxColumns) this.br()
    this.line = this.line ? `${this.line} ${text}` : text
  }

  /** The parenthesis sticks to the next token. */
  open(): void {
    this.prefix += '('
  }

  close(): void {
    if (this.line || !this.lines.length) this.line += ')'
    else this.lines[this.lines.length - 1] += ')'
  }

  br(): void {
    if (this.line) this.lines.push(this.line)
    this.line = ''
  }

  end(): string[] {
    this.br()
    return this.lines
  }
}
