const pieces = ['帅', '仕', '相', '马', '车', '炮', '兵'] as const
const grounds = ['#b5533c', '#2f6f73', '#8a6d3b', '#4b6a9b', '#7a4f7c', '#5b7f4a', '#a3672f', '#4f5b66'] as const

/** A person's picture until he has his own: a piece on a ground, the same every time. */
export function drawnAvatar(id: number): string {
  const piece = pieces[id % pieces.length]
  const ground = grounds[Math.floor(id / pieces.length) % grounds.length]
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 96 96">' +
    `<rect width="96" height="96" fill="${ground}"/><circle cx="48" cy="48" r="34" fill="#f3e3c3"/>` +
    '<circle cx="48" cy="48" r="29" fill="none" stroke="#8c6a3f" stroke-width="2"/>' +
    `<text x="48" y="62" text-anchor="middle" font-family="KaiTi, STKaiti, serif" font-size="40" fill="${ground}">${piece}</text></svg>`
  )
}
