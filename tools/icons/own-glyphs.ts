/** The two generals in a ring, written for 20 px: fewer and thinner strokes than a font's; and a coin of copper. */
export const ownGlyphs: Record<string, string> = {
  copper: `<circle cx='12' cy='12' r='9'/><path d='M9 9h6v6H9z'/>`,
  shuai: ring('M7.6 8.2v5.2M10 6.6v5.4q0 3.4-2.4 5M12.3 15.2v-6h5.4v4.8q0 1.2-1.4 1.1M15 6.4v11.4'),
  jiang: ring('M9.2 6.2v11.6M6.6 8.4l.8 1.8M6.4 14l2.8-1.8M13.6 6.2q-.8 2-2.4 3.2M13.2 7.4h4q-1.4 3.2-5.2 4.2M11.2 13.2h7M15.8 11.4v5.2q0 1.2-1.6 1M12.6 14.8l.8 1.2'),
}

function ring(character: string): string {
  return `<circle cx='12' cy='12' r='10.7' stroke-width='1.4'/><path stroke-width='1.25' transform='matrix(1.12 0 0 1.12 -1.5 -1.44)' d='${character}'/>`
}
