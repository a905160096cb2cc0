/*
 * Holds the picture files on disk against three things: the sizes declared in the drawing code,
 * the names in the app's sources, and the frame tables of the board. Files are looked at for
 * header, presence and weight but not for pixels, so a changed drawing of the same size passes
 * until its file is written anew.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import path from 'node:path'
import { describe, expect, it } from 'vitest'
import { boardAtlases, slimPieceFrames } from '@/board/drawing/atlas-frames'
import { sheets } from './chess-velk'
import { filesOf } from './picture'
import { pictures } from './pictures'

const folder = path.resolve(import.meta.dirname, '../../public/static')
const sources = path.resolve(import.meta.dirname, '../../src')

/**
 * A PNG keeps width and height as big-endian numbers at bytes 16 and 20; every other file is read
 * as a JPEG.
 */
function sizeOf(file: string): { width: number; height: number } {
  const bytes = readFileSync(path.join(folder, file))
  if (file.endsWith('.png')) return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }
  // Starts behind the two-byte start marker and hops from segment to segment. A segment's length
  // counts its own two bytes but not its marker, hence the 2 added. The walk ends at a baseline or
  // progressive frame header, where height comes before width.
  let at = 2
  while (bytes[at + 1] !== 0xc0 && bytes[at + 1] !== 0xc2) at += 2 + bytes.readUInt16BE(at + 2)
  return { width: bytes.readUInt16BE(at + 7), height: bytes.readUInt16BE(at + 5) }
}

const weigh = (files: string[]) => files.reduce((sum, file) => sum + statSync(path.join(folder, file)).size, 0)

describe('pictures', () => {
  const files = pictures.flatMap(filesOf)

  it('are committed in the sizes that the code was drawn for', () => {
    for (const { path: file, width, height } of files) expect({ file, ...sizeOf(file) }).toEqual({ file, width, height })
  })

  it('are there wherever the app names one', () => {
    const texts = readdirSync(sources, { recursive: true, encoding: 'utf8' })
      .filter((file) => /(?<!\.test)\.(ts|vue|css)$/.test(file))
      .map((file) => readFileSync(path.join(sources, file), 'utf8'))
    const named = new Set(texts.flatMap((text) => text.match(/(?<=\/static\/)[\w@./-]+\.(png|jpg)/g) ?? []))
    // An empty set would pass the next check, so this shows that the pattern still finds names.
    expect(named.size).toBeGreaterThan(50)
    expect([...named].filter((file) => !existsSync(path.join(folder, file)))).toEqual([])
  })

  it('load quickly', () => {
    const first = ['board', 'board-boot', 'border1', 'border2', 'vertical1', 'vertical2', 'slim/dot', 'atlas/chess', 'atlas/others']
    expect(weigh(first.map((name) => `chess-velk/${name}.png`))).toBeLessThan(250_000)
    expect(weigh(first.map((name) => `chess-velk/${name}@2x.png`))).toBeLessThan(500_000)
    expect(weigh(files.map((file) => file.path))).toBeLessThan(4_000_000)
  })

  it('lie on their sheets where the board looks for them', () => {
    const drawn = (name: keyof typeof sheets) => sheets[name].map(({ x, y, width, height }) => [x, y, width, height])
    for (const name of ['chess', 'others'] as const) {
      expect(Object.values(boardAtlases[name])).toEqual(drawn(name))
    }
    expect(slimPieceFrames).toEqual(drawn('slim'))
  })
})
