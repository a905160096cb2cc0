import { systemClock } from '@/core/clock'
import { subscribeResumed } from '@/network/connection/resumed'
import { AiGameController, type AiGameControllerOptions } from '@/services/ai/ai-game-controller'
import { AiGameSettlement } from '@/services/ai/ai-game-settlement'
import { traceFoul } from '@/services/ai/referee/foul-trace-log'
import type { ServerRefereeOptions } from '@/services/ai/referee/server-referee-session'
import { StepAnalyser, type StepReport } from '@/services/ai/step-analyser'
import { subscribeLineBack } from '@/utils/line-back'
import { hasStoredLogin } from '@/utils/session'
import { trackEvent } from '@/utils/usage/track'
import { computerApi, connectionManager, engineService, ensureSocketConnected, gameReports } from '@/wiring'

// What a page makes for itself on which the user plays against the engine.

export interface AiGameOptions extends Pick<AiGameControllerOptions, 'evaluateDrawScore'> {
  /** Without it the app alone judges the games. */
  serverReferee?: Pick<ServerRefereeOptions, 'enabled' | 'saved'>
}

/** For a page on which the user plays against the engine; it ends with the page. */
export function createAiGameController({ evaluateDrawScore, serverReferee }: AiGameOptions = {}): AiGameController {
  return new AiGameController({
    clock: systemClock,
    game: engineService,
    ensureConnected: ensureSocketConnected,
    random: Math.random,
    hasLogin: hasStoredLogin,
    aiMoveMinDelayMs: 2000,
    track: trackEvent,
    trace: traceFoul,
    evaluateDrawScore,
    subscribeResumed,
    subscribeLineBack,
    probeConnection: (ms) => connectionManager.probeConnection(ms),
    forceReconnect: () => connectionManager.forceReconnectNow({ dropCurrent: true }),
    serverReferee: serverReferee && {
      ...serverReferee,
      async mmStart(body) {
        await ensureSocketConnected()
        return engineService.mmStart(body)
      },
      mmEnd: (body) => engineService.mmEnd(body),
    },
  })
}

/** Ends with the page that shows its results. */
export function createStepAnalyser(onStep: (report: StepReport) => void, { backfill = true } = {}): StepAnalyser {
  return new StepAnalyser({ clock: systemClock, game: engineService, ensureConnected: ensureSocketConnected, onStep, backfill })
}

export function createAiGameSettlement(game: AiGameController): AiGameSettlement {
  return new AiGameSettlement({ clock: systemClock, game, reports: gameReports, computerApi })
}
