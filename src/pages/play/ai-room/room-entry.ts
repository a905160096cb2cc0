/*
 * Decides which game a room plays, from three sources: the choice handed over by another page, the
 * page's query and the game saved on the device. takeRoomEntry ranks them and returns one entry,
 * where an empty `moves` means a new game. firstPositionOf then works out the position that the
 * entry begins with.
 */
import { parseJsonText } from '@/core/json'
import type { Query } from '@/kit/pages'
import { formatPosition, positionAfter, startPosition, type Position } from '@/rules/position'
import { readPositionText } from '@/rules/position-text'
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
  // Checked before the handoff, so an explicit resume wins over a choice.
  if (saved && query.resume === '1') return saved
  const chosen = takeAiRoomHandoff()
  const { config, levelId } = chosen ?? argsOfQuery(query)
  // Neither a level nor a position was named, so the saved game is all that's left, or null.
  if (!config.levelRow && !config.start) return saved
  // After a reload the address still says what was begun.
  if (!chosen && saved && isSameGame(saved.config, config)) return saved
  return { config, levelId, moves: [], flip: false }
}

/** What the game begins or goes on with. */
export function firstPositionOf({ config, moves }: RoomEntry): Position {
  // Plays the moves one after another from the chosen or the usual start; without moves that very
  // position is returned.
  return moves.reduce(positionAfter, config.start ?? startPosition)
}

/**
 * The level is compared by its `level`, not its index or name. Two games without a start of their
 * own both give undefined and so match.
 */
function isSameGame(one: AiGameConfig, other: AiGameConfig): boolean {
  const textOf = ({ start }: AiGameConfig) => start && formatPosition(start)
  return one.userSide === other.userSide && textOf(one) === textOf(other) && one.levelRow?.level === other.levelRow?.level
}

function savedGame(): RoomEntry | null {
  const history = readAiHistory()
  return history && { config: history.config, levelId: history.levelId, moves: history.moves, flip: history.flip === true }
}

function argsOfQuery({ row, level_id, userSide, fen }: Query): AiRoomArgs {
  // '2' gives 2, '-4' gives 0, and a missing or unreadable value becomes NaN and then 0.
  const levelId = Math.max(0, Math.trunc(Number(level_id)) || 0)
  const [levelRow] = normalizeAiLevels([parseJsonText(safeDecodeParam(row))])
  const start = readPositionText(safeDecodeParam(fen))
  return {
    levelId,
    config: {
      levelRow: levelRow ? { ...levelRow, index: levelId } : null,
      userSide: userSide === 'black' ? 'black' : 'red',
      ...(start && { start }),
    },
  }
}
