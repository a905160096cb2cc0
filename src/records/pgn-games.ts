/*
 * Splits PGN text into games and turns the moves of a game into tokens. listPgnGames passes over
 * the text and keeps a header and the offsets start and end; pgnTokens later scans that stretch
 * again and yields notes, parentheses and moves. A tag that follows moves closes the game before
 * it, and what stands between a result and the next tag is ignored.
 */
import type { RecordHeader, RecordResult } from './game-record'
import { PgnScanner } from './pgn-scanner'

/** A game of a text: its tags, and where its moves stand. */
export interface PgnGame {
  header: RecordHeader
  /** The FEN tag, "" without one. */
  position: string
  start: number
  end: number
}

export type PgnToken = { t: 'note'; v: string } | { t: 'move'; v: string } | { t: 'open' } | { t: 'close' }

/**
 * A Map, so that a result tag like "constructor" finds nothing and becomes 4 instead of hitting an
 * inherited property.
 */
const pgnResults = new Map<string, RecordResult>([['1-0', 1], ['0-1', 2], ['1/2-1/2', 3], ['½-½', 3], ['*', 4]])
const moveNumberPrefix = /^[\d０-９]+\s*[.．、]+/
const engineScore = /^#[\d\-,.\s]*#$/

function isNumericAnnotation(word: string): boolean {
  return /^\$\d+$/.test(word)
}

/** Dots and blanks around a text; written so that a long run of dots costs nothing. */
export function trimDots(text: string): string {
  return text.replace(/^[.\s]+/, '').replace(/([^.\s])[.\s]+$/, '$1')
}

/** Name and value of a tag; other brackets mean nothing. */
function readTag(bracket: string): [name: string, value: string] | null {
  const text = bracket.trim()
  const quote = text.indexOf('"')
  if (quote < 0 || quote === text.length - 1 || !text.endsWith('"')) return null
  const name = text.slice(0, quote)
  const value = text.slice(quote + 1, -1)
  if (!/^\w+\s+$/.test(name)) return null
  if (!value.includes('\\')) return value.includes('"') ? null : [name.trimEnd(), value]
  // Once the escaped pairs are taken out, a quote or backslash left over means that the value
  // ended early or that its last quote is escaped, as in [Event "f\"].
  if (/["\\]/.test(value.replace(/\\[^]/g, ''))) return null
  return [name.trimEnd(), value.replace(/\\(["\\])/g, '$1')]
}

function pgnHeaderOf(tags: ReadonlyMap<string, string>, result: string): RecordHeader {
  // Question marks stand for unknown parts: 2026.??.?? becomes 2026.. here and 2026 after
  // trimDots.
  const textOf = (name: string): string => (tags.get(name) ?? '').replaceAll('?', '').trim()
  return {
    title: textOf('Title') || textOf('Opening'),
    event: textOf('Event'),
    round: textOf('Round'),
    date: trimDots(textOf('Date')),
    site: textOf('Site'),
    red: textOf('Red') || textOf('White'),
    black: textOf('Black'),
    result: pgnResults.get(textOf('Result') || result) ?? 4,
    ecco: textOf('ECCO'),
  }
}

/** Finds the games of a text by their tags and results; their moves stay unread. */
export function listPgnGames(text: string): PgnGame[] {
  const games: PgnGame[] = []
  const scanner = new PgnScanner(text)
  let tags = new Map<string, string>()
  let start = 0
  let end = 0
  let result = ''
  const finishGame = (): void => {
    const game = { header: pgnHeaderOf(tags, result), position: tags.get('FEN')?.trim() ?? '', start, end }
    // Tags alone make a game, but text without tags needs a move, so a preface isn't listed.
    if (tags.size || hasMove(text, game)) games.push(game)
  }
  while (scanner.next()) {
    if (scanner.kind === 'bracket') {
      const tag = readTag(text.slice(scanner.start, scanner.end))
      if (!tag) continue
      // end passes start once a word, note or parenthesis was counted, so a run of tags stays with
      // one game. A $1 between tags leaves end alone and doesn't split them.
      if (end > start) {
        finishGame()
        tags = new Map()
        result = ''
      }
      tags.set(...tag)
      start = scanner.at
      end = start
    } else if (!result) {
      if (scanner.kind === 'word') {
        const sign = text.charCodeAt(scanner.start)
        // '$', and the first signs of results: all other words needn't be cut out.
        if (sign === 0x24 && isNumericAnnotation(text.slice(scanner.start, scanner.end))) continue
        if (sign === 0x30 || sign === 0x31 || sign === 0xbd || sign === 0x2a) {
          const word = text.slice(scanner.start, scanner.end)
          if (pgnResults.has(word)) result = word
        }
      }
      // The end moves on up to and including the result, then stays there until the next tag.
      end = scanner.at
    }
  }
  finishGame()
  return games
}

function hasMove(text: string, game: PgnGame): boolean {
  for (const token of pgnTokens(text, game)) if (token.t === 'move') return true
  return false
}

/** The moves, notes and parentheses of a game. */
export function* pgnTokens(text: string, { start, end }: Pick<PgnGame, 'start' | 'end'>): Generator<PgnToken> {
  const scanner = new PgnScanner(text, start, end)
  while (scanner.next()) {
    if (scanner.kind === 'open' || scanner.kind === 'close') {
      yield { t: scanner.kind }
      continue
    }
    const content = text.slice(scanner.start, scanner.end)
    if (scanner.kind === 'comment') {
      const note = content.replace(/\r\n?/g, '\n').trim()
      if (note && !engineScore.test(note)) yield { t: 'note', v: note }
    } else if (scanner.kind === 'word' && !pgnResults.has(content) && !isNumericAnnotation(content)) {
      // 1.炮二平五 loses its number here. 1... becomes empty and 2… stays as it is; the test below
      // drops both, since they hold no move.
      const move = content.replace(moveNumberPrefix, '')
      if (!/^[\d０-９.．…]*$/.test(move)) yield { t: 'move', v: move }
    }
  }
}
