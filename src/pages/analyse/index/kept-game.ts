import type { Ref } from 'vue'
import type { TreeGame } from '@/components/tree/move-tree'
import { onPage } from '@/kit/pages'
import { parseStart } from '@/rules/position'
import { readSavedTree } from '@/rules/tree/build-tree'
import { handoffToAnalyse, takeHandoff, type AnalyseHandoff } from '@/utils/handoff'
import type { AnalyseRecord } from './record'

/** The analysed game outlives a page that is loaded anew, or that the browser has dropped while nobody looked. */
export function useKeptGame(game: TreeGame, record: AnalyseRecord, turned: Ref<boolean>) {
  const forget = () => void takeHandoff('analyseHandoff')

  onPage({
    onHide() {
      // A game that may not leave the app would lose that mark.
      if (!game.state.ready || record.origin?.exportBlock) return
      const { fen, moves, newnotes: notes } = game.tree.buildSavePayload()
      const { stepIndex: step, currentNodeId: nodeId } = game.state
      const chessid = record.isKept ? record.save.savedChessid : ''
      handoffToAnalyse({ fen, flip: turned.value, game: { moves, notes, step, nodeId, chessid } })
    },
    onShow: forget,
    onUnload: forget,
  })

  /** Begins with what the page was opened for. */
  return ({ fen, game: kept }: Pick<AnalyseHandoff, 'fen' | 'game'>): void => {
    if (!kept) return game.tree.start(parseStart(fen))
    game.tree.loadTree(readSavedTree({ fen, ...kept }))
    game.tree.jumpTo(kept.step, kept.nodeId)
    record.save.setRecord(kept.chessid)
  }
}
