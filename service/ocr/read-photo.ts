import type { Spot } from './lens'
import { readJpeg } from './picture'
import { readBoard, type BoardReading } from './read-board'

/** Null when nobody can say where the board is, "broken" for what is no picture. */
export type PhotoReading = BoardReading | 'broken' | null

export function readPhoto(photo: Uint8Array, corners?: readonly Spot[]): PhotoReading {
  let picture
  try {
    picture = readJpeg(photo)
  } catch {
    return 'broken'
  }
  return readBoard(picture, corners)
}
