/** By ending: boards with red to move, each behind its distance to mate in plies, the nearest first. Made by `npm run endings`. */
export const endingPositions: Readonly<Record<string, string>> = {
  'p-vs-k': `
    5 3k5/6P2/9/9/9/9/9/9/9/4K4
    7 4k4/9/9/9/4P4/9/9/9/9/4K4
    9 3k5/9/9/9/9/2P6/9/9/9/4K4
    13 9/4k1P2/9/9/9/9/9/9/9/3K5
    19 9/9/4k4/9/9/9/8P/9/9/5K3`,
  'rn-vs-r': `
    3 3k5/9/9/9/5r3/9/9/9/9/4KRN2
    33 4k4/9/9/9/9/9/9/2r6/9/3K1RN2
    53 3k5/9/9/9/9/9/N8/5K3/5R3/8r`,
}
