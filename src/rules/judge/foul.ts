/** Check, mate threat, new chase, or none of these. */
export type MoveAction = 'jiang' | 'sha' | 'zhuo' | 'xian'

const actionWeights: Record<MoveAction, number> = { jiang: 6, sha: 5, zhuo: 2, xian: 0 }

/** What one side did in a cycle: the type and reason of its foul, and its weight score `fen`. */
export interface SideFoul {
  type: number
  fen: number
  reason: string
  kinds: MoveAction[]
}

export const idleCycleFoul = { type: 8, reason: '循环局面' }

const foulReasons: Record<number, string> = { 2: '长将', 3: '长杀', 4: '长捉', 5: '一将一杀', 6: '一将一捉', 7: '一杀一捉' }

export function foulOfType(type: number, fen: number, kinds: MoveAction[]): SideFoul {
  return { type, fen, reason: foulReasons[type] ?? '', kinds }
}

export function noFoul(kinds: MoveAction[]): SideFoul {
  return foulOfType(0, 0, kinds)
}

export function sideFoulChinese(kinds: MoveAction[]): SideFoul {
  if (kinds.length === 0 || kinds.includes('xian')) return noFoul(kinds)
  const weight = kinds.reduce((sum, kind) => sum + actionWeights[kind], 0)
  return foulOfType(typeOfKinds(new Set(kinds)), (2 * weight) / kinds.length, kinds)
}

function typeOfKinds(kinds: Set<MoveAction>): number {
  if (kinds.size === 1) return kinds.has('jiang') ? 2 : kinds.has('sha') ? 3 : 4
  if (kinds.has('jiang')) return kinds.has('sha') ? 5 : 6
  return 7
}
