import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'

export interface Film {
  /** Where it lies. */
  file: string
  /** In bytes. */
  size: number
  /** In seconds. */
  length: number
}

const folder = path.join(import.meta.dirname, 'films')

/** Where the film or sound of a section lies, if there is one. */
export function filmFile(section: number): string | undefined {
  return ['mp4', 'm4a'].map((extension) => path.join(folder, `${section}.${extension}`)).find((name) => existsSync(name))
}

export function findFilm(section: number): Film | null {
  const file = filmFile(section)
  if (!file) return null
  const data = readFileSync(file)
  return { file, size: data.length, length: lengthOf(data) }
}

/** As the header of the film tells it. */
export function lengthOf(data: Buffer): number {
  const header = data.indexOf('mvhd') + 4
  if (header < 4) return 0
  const isLong = data[header] === 1
  const scale = data.readUInt32BE(header + (isLong ? 20 : 12))
  const length = isLong ? Number(data.readBigUInt64BE(header + 24)) : data.readUInt32BE(header + 16)
  return length / scale
}
