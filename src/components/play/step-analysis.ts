import { onScopeDispose } from 'vue'
import { subscribeResumed } from '@/network/connection/resumed'
import { AiRoomAnalysis } from '@/services/ai/ai-room-analysis'
import type { AiGame } from './ai-game'
import { createStepAnalyser } from './ai-game-parts'

interface Scope {
  /** False: only the present position, none before it. */
  backfill?: boolean
  /** False while nobody could use what is found. */
  isWanted?(): boolean
}

/** The engine's view of a game that the user plays: of each position in which he is to move. */
export function useStepAnalysis({ ctrl }: AiGame, { backfill, isWanted = () => true }: Scope = {}): AiRoomAnalysis {
  const engine = new AiRoomAnalysis({ game: ctrl, createAnalyser: (onStep) => createStepAnalyser(onStep, { backfill }) })
  ctrl.onStateChange(() => {
    if (isWanted()) engine.seedAnalyse()
  })
  ctrl.onBoardReset(({ reason }) => (reason === 'undo' ? engine.truncateAnalyse() : engine.resetAnalyse()))
  onScopeDispose(subscribeResumed(() => engine.resumeAnalyse()))
  onScopeDispose(() => engine.dispose())
  return engine
}
