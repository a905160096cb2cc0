import type { Side } from '@/rules/board'
import type { EndingGroup } from '@/rules/endings/catalog'
import { boardPartOf } from '@/rules/fen'

type EndingKind = EndingGroup['id']

const strongPieces: Readonly<Record<string, EndingKind | undefined>> = { r: 'rook', n: 'knight', c: 'cannon' }

/** The group of endings that it belongs to: by the player's only strong piece, or that he has more or none. */
export function endingKind(fen: string, side: Side): EndingKind {
  const own = [...boardPartOf(fen)].filter((letter) => (letter === letter.toLowerCase()) === (side === 'black'))
  const strong = own.flatMap((letter) => strongPieces[letter.toLowerCase()] ?? [])
  return strong.length > 1 ? 'duo' : (strong[0] ?? 'pawn')
}
