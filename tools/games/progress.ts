import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'

/** What has been found so far, each under its key, in a file that outlives a stop. */
export class Progress<Key, Found extends object> {
  readonly found = new Map<Key, Found>()
  private readonly file: string

  constructor(file: string) {
    this.file = file
    mkdirSync(dirname(file), { recursive: true })
    const text = existsSync(file) ? readFileSync(file, 'utf8') : ''
    // A stop may have cut the last line short.
    if (text !== '' && !text.endsWith('\n')) appendFileSync(file, '\n')
    for (const line of text.split('\n')) {
      if (!line.endsWith(']')) continue
      const [key, found] = JSON.parse(line) as [Key, Found]
      this.found.set(key, found)
    }
  }

  /** What comes again takes the place of the first. */
  set(key: Key, found: Found): void {
    this.found.set(key, found)
    appendFileSync(this.file, `${JSON.stringify([key, found])}\n`)
  }
}
