/** What the page shows behind a picture; the contact sheets show it there too. */
export type Ground = 'wood' | 'paper' | 'card' | 'page' | 'video'

export interface Picture {
  /** Below public/static/, with its ending: .png or .jpg. */
  path: string
  width: number
  height: number
  /** The drawing, in the picture's own pixels, without the svg element around it. */
  svg: string
  /** Pixels to one CSS pixel. */
  density: number
  ground: Ground
  /** The blank that the page lays under this lettering. */
  under?: string
  /** Reduced to plain areas of colour: for large wood, which is half as heavy so and looks the same. */
  plain?: boolean
  /** Also made in double size, as `name@2x.png`. */
  double?: boolean
}

export interface PictureFile {
  path: string
  width: number
  height: number
}

/** The files that a picture becomes. */
export function filesOf({ path, width, height, double }: Picture): PictureFile[] {
  const single = { path, width, height }
  if (!double) return [single]
  return [single, { path: path.replace(/(\.\w+)$/, '@2x$1'), width: 2 * width, height: 2 * height }]
}

type Drawn = Omit<Picture, 'path' | 'density' | 'ground'> & Partial<Picture> & { name: string }

/** The pictures of one folder: what they share, then each with its file name without the ending. */
export function folder(name: string, shared: Partial<Picture>, list: Drawn[]): Picture[] {
  return list.map(({ name: file, ...picture }) => ({
    path: `${name}/${file}.png`,
    density: 3,
    ground: 'card',
    ...shared,
    ...picture,
  }))
}
