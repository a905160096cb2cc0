import { succeeded } from '@/core/protocol/result'
import type { AiGame } from '@/components/play/ai-game'
import { saveBodyOf } from '@/services/ai/save-body'
import { randomText } from '@/utils/random-text'
import { ensureSocketConnected, recordService } from '@/wiring'

interface Save {
  /** "" until the service has answered. */
  chessid: number | ''
  /** How long the game was then. */
  plies: number
  running: boolean
  attempt: string
}

export type PracticeSave = ReturnType<typeof usePracticeSave>

/** Keeps practised games among the user's records: one that is being played grows with its record, one that has ended has its own. */
export function usePracticeSave({ ctrl }: Pick<AiGame, 'ctrl'>) {
  const saves = new WeakMap<object, Save>()
  /** Stands for the game in play until its board is reset. */
  let inPlay = {}
  ctrl.onBoardReset(() => void (inPlay = {}))

  function currentSave(): Save {
    const key = ctrl.getState().gameOver ?? inPlay
    const save = saves.get(key) ?? { chessid: '', plies: 0, running: false, attempt: randomText(20) }
    saves.set(key, save)
    return save
  }

  return {
    /** Answers the record's id; "" when there is none yet. */
    async save(): Promise<number | ''> {
      const { movesIndex } = ctrl.getState()
      const save = currentSave()
      if (movesIndex === 0 || save.running) return ''
      if (save.plies === movesIndex) return save.chessid
      const body = { ...saveBodyOf(ctrl, 'practice'), chessid: save.chessid, attempt: save.attempt }
      save.running = true
      try {
        await ensureSocketConnected()
        const reply = await recordService.saveChess(body)
        if (!succeeded(reply)) return ''
        save.chessid = Number(reply.data.chessid) || ''
        if (save.chessid) save.plies = movesIndex
        return save.chessid
      } catch {
        // The user can save it again.
        return ''
      } finally {
        save.running = false
      }
    },
  }
}
