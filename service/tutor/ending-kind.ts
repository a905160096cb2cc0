import { pieceSide, type Board, type Side } from '@/rules/board'
import type { EndingGroup } from '@/rules/endings/catalog'

type EndingKind = EndingGroup['id']

const strongPieces: Readonly<Record<string, EndingKind | undefined>> = { r: 'rook', n: 'knight', c: 'cannon' }

/** The group of endings that it belongs to: by the player's only strong piece, or that he has more or none. */
export function endingKind(board: Board, side: Side): EndingKind {
  const own = board.flat().filter((letter) => pieceSide(letter) === side)
  const strong = own.flatMap((letter) => strongPieces[letter.toLowerCase()] ?? [])
  return strong.length > 1 ? 'duo' : (strong[0] ?? 'pawn')
}
