import { parseJsonText } from '@/core/json'
import type { Query } from '@/kit/pages'
import { boardPartOf, startBoardFen } from '@/rules/fen'
import { normalizeFenText } from '@/rules/position-text'
import { applyStepToFen } from '@/rules/tree/path-fens'
import type { AiGameConfig } from '@/services/ai/ai-game'
import { readAiHistory } from '@/services/ai/ai-history'
import { normalizeAiLevels } from '@/services/ai/ai-levels'
import { takeAiRoomHandoff, type AiRoomArgs } from '@/services/ai/ai-room-handoff'
import { safeDecodeParam } from '@/utils/page-param'

/** The game that a room is opened for; without moves it is a new one. */
export interface RoomEntry extends AiRoomArgs {
  moves: string[]
  flip: boolean
}

/** Null when nobody has said what to play. */
export function takeRoomEntry(query: Query): RoomEntry | null {
  const saved = savedGame()
  if (saved && query.resume === '1') return saved
  const chosen = takeAiRoomHandoff()
  const { config, levelId } = chosen ?? argsOfQuery(query)
  if (!config.levelRow && !config.initialFen) return saved
  // After a reload the address still says what was begun.
  if (!chosen && saved && isSameGame(saved.config, config)) return saved
  return { config, levelId, moves: [], flip: false }
}

/** The board part that the game begins or goes on with. */
export function firstBoardOf({ config, moves }: RoomEntry): string {
  return moves.reduce(applyStepToFen, boardPartOf(config.initialFen) || startBoardFen)
}

function isSameGame(one: AiGameConfig, other: AiGameConfig): boolean {
  return one.userSide === other.userSide && one.initialFen === other.initialFen && one.levelRow?.level === other.levelRow?.level
}

function savedGame(): RoomEntry | null {
  const history = readAiHistory()
  return history && { config: history.config, levelId: history.levelId, moves: history.moves, flip: history.flip === true }
}

function argsOfQuery({ row, level_id, userSide, fen }: Query): AiRoomArgs {
  const levelId = Math.max(0, Math.trunc(Number(level_id)) || 0)
  const [levelRow] = normalizeAiLevels([parseJsonText(safeDecodeParam(row))])
  const initialFen = normalizeFenText(safeDecodeParam(fen))
  return {
    levelId,
    config: {
      levelRow: levelRow ? { ...levelRow, index: levelId } : null,
      userSide: userSide === 'black' ? 'black' : 'red',
      ...(initialFen && { initialFen }),
    },
  }
}
