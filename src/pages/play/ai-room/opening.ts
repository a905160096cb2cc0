import { onScopeDispose } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { computerApi } from '@/wiring'
import { firstPositionOf, type RoomEntry } from './room-entry'

/** A game without the service's rules of play would have no referee. */
const rulesLimitMs = 3000

/** Begins the game for which the page was opened, when the board stands and the service has told its rules. */
export function useOpening(game: AiGame, referee: { on: boolean }) {
  const { ctrl } = game
  let entry: RoomEntry | null = null
  let rules: Promise<void> | null = null
  let boardStands = false
  let closed = false

  onScopeDispose(() => void (closed = true))

  async function loadRules(): Promise<void> {
    const { mm_referee, draw_step, draw_min_plies, draw_ai_score } = await computerApi.loadRobotSettings()
    referee.on = mm_referee === 1
    ctrl.configureRebot({ drawStep: draw_step, drawMinPlies: draw_min_plies, drawAiScore: draw_ai_score })
  }

  async function begin(): Promise<void> {
    if (!entry || !boardStands) return
    await rules
    if (closed) return
    const { config, moves, flip } = entry
    if (moves.length > 0) ctrl.resume(config, moves)
    else ctrl.start(config)
    game.turnBoard(flip)
  }

  return {
    /** Once, with a user. */
    enter(chosen: RoomEntry): void {
      entry = chosen
      game.announce(chosen.config, firstPositionOf(chosen))
      game.turnBoard(chosen.flip)
      rules = Promise.race([loadRules(), pause(systemClock, rulesLimitMs)])
      void begin()
    },
    onBoardReady(): void {
      boardStands = true
      void begin()
    },
    levelId: () => entry?.levelId ?? 0,
  }
}
