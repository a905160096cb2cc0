import type { Side } from '@/rules/board'
import { boardPartOf } from '@/rules/fen'

/** Endings by what the player has left. */
export const endingKinds = { pawn: '兵类', knight: '马类', cannon: '炮类', rook: '车类', duo: '双子类' } as const
export type EndingKind = keyof typeof endingKinds

const strongPieces: Readonly<Record<string, EndingKind | undefined>> = { r: 'rook', n: 'knight', c: 'cannon' }

/** By the only strong piece, or that there are more or none. */
export function endingKind(fen: string, side: Side): EndingKind {
  const own = [...boardPartOf(fen)].filter((letter) => (letter === letter.toLowerCase()) === (side === 'black'))
  const strong = own.flatMap((letter) => strongPieces[letter.toLowerCase()] ?? [])
  return strong.length > 1 ? 'duo' : (strong[0] ?? 'pawn')
}
