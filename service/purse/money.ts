/** Money is kept in fen, and goes out in yuan; one 币 is one yuan. */
export function yuan(fen: number): number {
  return fen / 100
}

export function fen(yuan: number): number {
  return Math.round(yuan * 100)
}
