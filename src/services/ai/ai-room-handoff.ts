import { joined } from '@/core/late'
import { openPage, relaunch } from '@/kit/pages'
import type { AiGameConfig } from './ai-game'

export interface AiRoomArgs {
  config: AiGameConfig
  /** Index of the level. */
  levelId: number
}

export const aiRoomUrl = '/pages/play/ai-room'
const freshMs = 15_000

let aiRoomHandoff: { args: AiRoomArgs; ts: number } | null = null

// A double tap opens one room.
const openRoom = joined(() => openPage(aiRoomUrl).catch(() => relaunch(aiRoomUrl)))

/** Starts a game on its own page. */
export async function openAiRoom(args: AiRoomArgs): Promise<void> {
  aiRoomHandoff = { args, ts: Date.now() }
  await openRoom()
}

/** What the room was opened with, once; null when it is too old to be meant. */
export function takeAiRoomHandoff(): AiRoomArgs | null {
  const handoff = aiRoomHandoff
  aiRoomHandoff = null
  return handoff && Date.now() - handoff.ts <= freshMs ? handoff.args : null
}
