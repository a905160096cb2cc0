import { decode } from 'jpeg-js'

export interface Picture {
  width: number
  height: number
  /** Red, green, blue and one byte more for each pixel. */
  data: Uint8Array
}

/** A picture without colours. */
export interface Shades {
  width: number
  height: number
  data: Uint8Array
}

/** The app sends 1280 pixels at most; whatever calls itself a picture must not fill the memory. */
const limits = { maxResolutionInMP: 8, maxMemoryUsageInMB: 256 }

export function readJpeg(data: Uint8Array): Picture {
  return decode(data, { useTArray: true, formatAsRGBA: true, ...limits })
}

/** Red ink and black ink are both dark on wood. */
export function shadesOf({ width, height, data }: Picture): Shades {
  const shades = new Uint8Array(width * height)
  for (let at = 0, from = 0; at < shades.length; at++, from += 4) shades[at] = (data[from]! + 3 * data[from + 1]! + data[from + 2]!) / 5
  return { width, height, data: shades }
}

/** Without the grain of a photo: the mean of what lies around each pixel. */
export function smoothed(shades: Shades, reach: number): Shades {
  if (reach < 1) return shades
  const { width, height } = shades
  const blur = (from: Uint8Array, step: number): Uint8Array => {
    const to = new Uint8Array(from.length)
    const edge = reach * step
    for (let at = edge; at < from.length - edge; at++) {
      let sum = 0
      for (let other = at - edge; other <= at + edge; other += step) sum += from[other]!
      to[at] = sum / (2 * reach + 1)
    }
    return to
  }
  return { width, height, data: blur(blur(shades.data, 1), width) }
}
