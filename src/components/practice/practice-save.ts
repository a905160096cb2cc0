import type { AiGame } from '@/components/play/ai-game'
import type { SaveChessBody } from '@/core/protocol/records'
import { succeeded } from '@/core/protocol/result'
import { saveBodyOf } from '@/services/ai/save-body'
import { randomText } from '@/utils/random-text'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, gameReports, recordService } from '@/wiring'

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
export function usePracticeSave({ ctrl }: Pick<AiGame, 'ctrl'>, titleOf: () => string) {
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

  /** A game that has ended gets its record whenever the service can be reached, though the user has long gone on. */
  async function send(body: SaveChessBody, { attempt }: Save): Promise<number> {
    if (ctrl.getState().gameOver) return gameReports.report({ body, rank: null, gid: attempt }, currentUid())
    await ensureSocketConnected()
    const reply = await recordService.saveChess(body)
    return succeeded(reply) ? Number(reply.data.chessid) : 0
  }

  return {
    /** Answers the record's id; "" when there is none yet. */
    async save(): Promise<number | ''> {
      const { movesIndex } = ctrl.getState()
      const save = currentSave()
      if (movesIndex === 0 || save.running) return ''
      if (save.plies === movesIndex) return save.chessid
      const body = { ...saveBodyOf(ctrl, 'practice'), title: titleOf(), chessid: save.chessid, attempt: save.attempt }
      save.running = true
      try {
        const chessid = await send(body, save)
        if (!chessid) return ''
        save.plies = movesIndex
        return (save.chessid = chessid)
      } catch {
        // The user can save it again.
        return ''
      } finally {
        save.running = false
      }
    },
  }
}
