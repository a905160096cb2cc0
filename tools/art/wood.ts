interface Grain {
  /** The strongest darkening of a ring, and of the fibre between them. */
  rings: number
  fibre: number
  /** Waves per pixel, across and down. */
  ringWaves: string
  fibreWaves: string
  seed: number
}

/** Grain: long level rings, which are the contours of a stretched noise, and a little fibre. */
function grain(id: string, { rings, fibre, ringWaves, fibreWaves, seed }: Grain): string {
  const brown = '0 0 0 0 .36  0 0 0 0 .2  0 0 0 0 .08'
  return `<filter id="${id}" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
    <feTurbulence type="fractalNoise" baseFrequency="${ringWaves}" numOctaves="2" seed="${seed}"/>
    <feColorMatrix values="${brown}  1 0 0 0 0"/>
    <feComponentTransfer><feFuncA type="table" tableValues="${ringTones(rings)}"/></feComponentTransfer>
    <feGaussianBlur stdDeviation="4 .3" result="rings"/>
    <feTurbulence type="fractalNoise" baseFrequency="${fibreWaves}" numOctaves="1" seed="${seed + 1}"/>
    <feColorMatrix result="fibre" values="${brown}  ${fibre * 2} 0 0 0 ${-fibre * 0.7}"/>
    <feMerge result="grain"><feMergeNode in="rings"/><feMergeNode in="fibre"/></feMerge>
    <feComposite in="grain" in2="SourceAlpha" operator="in" result="kept"/>
    <feMerge><feMergeNode in="SourceGraphic"/><feMergeNode in="kept"/></feMerge>
  </filter>`
}

/** Each ring darkens slowly and ends at once, as a year's growth does. */
function ringTones(darkest: number): string {
  const year = [0, 0.15, 0.35, 0.65, 1]
  const years = Array.from({ length: 14 }, (_, index) => [1, 0.6, 0.85][index % 3] ?? 1)
  return years.flatMap((strength) => year.map((tone) => (tone * strength * darkest).toFixed(3))).join(' ')
}

/** `filter="url(#grain)"` for surfaces, `url(#grain-board)` for the board. */
export const woodDefs =
  grain('grain', { rings: 0.11, fibre: 0.09, ringWaves: '.0016 .016', fibreWaves: '.006 .2', seed: 4 }) +
  grain('grain-board', { rings: 0.15, fibre: 0.1, ringWaves: '.0007 .008', fibreWaves: '.002 .09', seed: 11 })
