export type Rectangle = readonly [x: number, y: number, width: number, height: number]

/**
 * Where the pictures lie on their sheets: the body of a piece (a), the letters of black's chariot, horse, cannon, elephant,
 * advisor, pawn and general (b1 to b7) and of red's (c1 to c7); marks and calls.
 */
export const boardAtlases = {
  chess: {
    a: [1, 1, 162, 166],
    b1: [1, 169, 99, 96],
    b2: [102, 169, 99, 96],
    b3: [1, 267, 99, 96],
    b4: [102, 267, 99, 96],
    b5: [1, 365, 99, 96],
    b6: [102, 365, 99, 96],
    b7: [1, 463, 99, 96],
    c1: [102, 463, 99, 96],
    c2: [1, 561, 99, 96],
    c3: [102, 561, 99, 96],
    c4: [1, 659, 99, 96],
    c5: [102, 659, 99, 96],
    c6: [1, 757, 99, 96],
    c7: [102, 757, 99, 96],
  },
  others: {
    box: [0, 0, 32, 32],
    dot: [32, 0, 14, 14],
    gameChecked: [46, 0, 130, 100],
    gameCheckmate: [176, 0, 128, 100],
    gameEat: [304, 0, 100, 100],
    gameError: [404, 0, 153, 100],
    gameLose: [557, 0, 132, 100],
    gameStalemate: [689, 0, 127, 100],
    gameWin: [816, 0, 130, 100],
    light: [946, 0, 78, 78],
    tips: [1024, 0, 90, 90],
  },
} satisfies Record<string, Record<string, Rectangle>>

/** Rings stand a little outside of the pieces. */
export const markScale = 1.05

/** The sheet of the position thumbnails: the body, then the letters in the same order. */
export const slimPieceFrames: readonly Rectangle[] = [
  [0, 0, 162, 166],
  ...Array.from({ length: 14 }, (_, index): Rectangle => [99 * (index % 2), 166 + 96 * Math.floor(index / 2), 99, 96]),
]
