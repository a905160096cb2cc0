import { pickFiles } from './files'

/** Beyond this a phone's photo is drawn anew: nobody sees the difference, and it travels in a moment. */
const longestSide = 1600
const largest = 500_000
/** Leaves and gravel stay heavy as they are usually drawn: several of them together wouldn't fit into a message. */
const drawings = [[longestSide, 0.85], [longestSide, 0.7], [1280, 0.6], [960, 0.5]] as const
const sentAsTheyAre = ['image/png', 'image/jpeg', 'image/gif']

export type ImageSource = 'camera' | 'album'

/** Lets the user choose pictures, or take one; [] when he doesn't. Where there is no camera, he chooses. */
export async function pickImages(count: number, source: ImageSource): Promise<File[]> {
  const files = await pickFiles({ accept: 'image/*', multiple: count > 1, ...(source === 'camera' && { capture: 'environment' }) })
  return files.slice(0, count)
}

/** "" for whatever can't be read as a picture. */
export async function readImageAsDataUrl(file: Blob): Promise<string> {
  try {
    const picture = await createImageBitmap(file)
    const isSmall = Math.max(picture.width, picture.height) <= longestSide && file.size <= largest
    if (isSmall && sentAsTheyAre.includes(file.type)) return await readAsDataUrl(file)
    let drawn = ''
    for (const [longest, quality] of drawings) {
      drawn = drawSmaller(picture, longest).toDataURL('image/jpeg', quality)
      if (drawn.length * 0.75 <= largest) break
    }
    picture.close()
    return drawn
  } catch {
    return ''
  }
}

/** `address` shows the same picture; null for whatever can't be read as one. */
export async function readImageAsJpeg(file: Blob, longest: number): Promise<{ blob: Blob; address: string } | null> {
  try {
    const picture = await createImageBitmap(file)
    const address = drawSmaller(picture, longest).toDataURL('image/jpeg', 0.9)
    picture.close()
    return { address, blob: await (await fetch(address)).blob() }
  } catch {
    return null
  }
}

function drawSmaller(picture: ImageBitmap, longest: number): HTMLCanvasElement {
  const { width, height } = picture
  const scale = Math.min(1, longest / Math.max(width, height))
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) })
  const context = canvas.getContext('2d')
  if (!context) throw new Error('no canvas')
  // What was transparent would turn black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}

export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result ?? '')))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(file)
  })
}
