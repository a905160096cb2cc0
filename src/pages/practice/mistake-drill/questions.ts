import type { Role } from '@/core/protocol/trees'
import type { Query } from '@/kit/pages'
import { toRole } from '@/network/practice/tutor-rows'
import type { Side } from '@/rules/board'
import { navigatePage } from '@/utils/navigation'
import { safeDecodeParam } from '@/utils/page-param'

/** A position in which the user went wrong, and what he played there. */
export interface DrillQuestion {
  fen: string
  role: Role
  step: string
}

export interface DrillArgs {
  list: readonly DrillQuestion[]
  index: number
  title: string
}

const freshMs = 15_000
let mistakeDrillHandoff: { args: DrillArgs; ts: number } | null = null

export async function openMistakeDrill(args: DrillArgs): Promise<void> {
  mistakeDrillHandoff = { args, ts: Date.now() }
  // After a reload the address still has the one that was chosen.
  const { fen, role, step } = args.list[args.index]
  const query = new URLSearchParams({ fen, role, step, title: args.title }).toString().replaceAll('+', '%20')
  await navigatePage(`/pages/practice/mistake-drill?${query}`)
}

/** What the page before has handed over, once; else the question in the address. */
export function takeDrillArgs({ fen, role, step, title }: Query): DrillArgs | null {
  const handoff = mistakeDrillHandoff
  mistakeDrillHandoff = null
  const list = handoff && Date.now() - handoff.ts <= freshMs ? handoff.args.list : []
  if (handoff && list.length) return { ...handoff.args, index: Math.min(Math.max(0, handoff.args.index), list.length - 1) }
  const position = safeDecodeParam(fen).trim()
  if (!position) return null
  return { list: [{ fen: position, role: toRole(role), step: safeDecodeParam(step).trim() }], index: 0, title: safeDecodeParam(title) }
}

/** The position may say it; else it is the side that the user had. */
export function sideOfQuestion({ fen, role }: DrillQuestion): Side {
  const letter = fen.trim().split(/\s+/)[1]?.toLowerCase()
  return letter === 'b' || (letter !== 'w' && role === 'b') ? 'black' : 'red'
}
