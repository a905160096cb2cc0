/*
 * Finds the pictures of the board and loads them as decoded images. Callers ask for a whole set at
 * one density; each picture goes through a cache keyed by its address, so boards share pictures,
 * and the two densities are kept apart. A failed load leaves the cache, which lets a later call
 * try again.
 */
import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import { boardAtlases, type Rectangle } from './atlas-frames'

function boardAssetUrl(name: string): string {
  return `${import.meta.env.BASE_URL}static/chess-velk/${name}`
}

/** The picture of a game tip for this screen. */
export function gameTipUrl(kind: string): string {
  return boardAssetUrl(`result/${kind}${devicePixelRatio > 1 ? '@2x' : ''}.png`)
}

/**
 * Relies on the order of the keys in the atlas: the body first, then black's seven letters, then
 * red's.
 */
const [bodyFrame, ...labelFrames]: Rectangle[] = Object.values(boardAtlases.chess)
/** As they follow the body on their sheet. */
const labelOrder = 'rncbapkRNCBAPK'

/** The body of a piece and its letter. */
export function pieceFrames(letter: string): [body: Rectangle, label: Rectangle] {
  // 'c' is at index 2 and gets b3, 'R' at 7 gets c1. An unknown letter gives index -1 and an
  // undefined label, which the type doesn't show.
  return [bodyFrame, labelFrames[labelOrder.indexOf(letter)]]
}

const files = {
  board: 'board',
  border1: 'border1',
  border2: 'border2',
  vertical1: 'vertical1',
  vertical2: 'vertical2',
  chess: 'atlas/chess',
  others: 'atlas/others',
}

type PictureName = keyof typeof files

export interface BoardArt {
  /** Pixels of the pictures to one unit of the scene. */
  density: 1 | 2
  pictures: Record<PictureName, HTMLImageElement>
}

/**
 * Holds promises rather than images, so calls made during a load share it.
 */
const loads = new Map<string, Promise<HTMLImageElement>>()

export function loadPicture(name: string, density: 1 | 2): Promise<HTMLImageElement> {
  const address = boardAssetUrl(`${name}${density === 2 ? '@2x' : ''}.png`)
  const known = loads.get(address)
  if (known) return known
  const image = new Image()
  image.src = address
  // Decoding gets 4000 ms; after that the load counts as failed.
  const load = withLimit(image.decode(), 4000, systemClock, () => new Error('timeout')).then(
    () => image,
    (error: unknown) => {
      loads.delete(address)
      throw new Error(`board image failed: ${address} (${error instanceof Error ? error.message : String(error)})`)
    },
  )
  loads.set(address, load)
  return load
}

/**
 * One failed picture rejects the whole set, but those that loaded stay cached for the next
 * attempt.
 */
export async function loadBoardArt(density: 1 | 2): Promise<BoardArt> {
  const load = (name: PictureName) => loadPicture(files[name], density)
  const [board, border1, border2, vertical1, vertical2, chess, others] = await Promise.all([
    load('board'), load('border1'), load('border2'), load('vertical1'), load('vertical2'), load('chess'), load('others'),
  ])
  return { density, pictures: { board, border1, border2, vertical1, vertical2, chess, others } }
}
