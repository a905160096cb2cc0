interface Noise {
  waves: string
  octaves: number
  seed: number
}

interface Ink {
  /** Roughens the edge, by so many pixels. */
  edge: Noise
  shift: number
  /** Where this noise is strong the ink is thin and lets the colour through. */
  thin: Noise
  colour: [red: number, green: number, blue: number]
  strength: number
  from: number
}

const noise = ({ waves, octaves, seed }: Noise) => `<feTurbulence type="fractalNoise" baseFrequency="${waves}" numOctaves="${octaves}" seed="${seed}"/>`

function ink(id: string, { edge, shift, thin, colour, strength, from }: Ink): string {
  return `<filter id="${id}" x="-.1" y="-.1" width="1.2" height="1.2" color-interpolation-filters="sRGB">
    ${noise(edge)}
    <feDisplacementMap in="SourceGraphic" scale="${shift}" xChannelSelector="R" yChannelSelector="G" result="rough"/>
    ${noise(thin)}
    <feColorMatrix values="${colour.map((part) => `0 0 0 0 ${part}`).join(' ')}  ${strength} 0 0 0 ${-strength * from}"/>
    <feComposite in2="rough" operator="in" result="spots"/>
    <feMerge><feMergeNode in="rough"/><feMergeNode in="spots"/></feMerge>
  </filter>`
}

/** `filter="url(#brush)"` for what a wet brush wrote, `url(#stamped)` for what a stone printed. */
export const inkDefs =
  ink('brush', {
    edge: { waves: '.2', octaves: 1, seed: 5 }, shift: 1.1,
    thin: { waves: '.03 .05', octaves: 2, seed: 9 }, colour: [1, 0.8, 0.6], strength: 0.9, from: 0.4,
  }) +
  ink('stamped', {
    edge: { waves: '.09', octaves: 2, seed: 3 }, shift: 3,
    thin: { waves: '.35', octaves: 1, seed: 6 }, colour: [1, 0.95, 0.86], strength: 5, from: 0.66,
  })
