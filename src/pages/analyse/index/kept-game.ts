import type { Ref } from 'vue'
import type { TreeGame } from '@/components/tree/move-tree'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { parseStart } from '@/rules/position'
import { readSavedTree } from '@/rules/tree/build-tree'
import { handoffToAnalyse, keptAnalysis, takeHandoff, type AnalyseHandoff } from '@/utils/handoff'
import { currentUid } from '@/utils/stored'
import type { AnalyseRecord } from './record'

/** The analysed game outlives a page that is loaded anew, that the browser has dropped while nobody looked, or that a lost login closed. */
export function useKeptGame(game: TreeGame, record: AnalyseRecord, turned: Ref<boolean>) {
  let owner = ''
  const forget = () => void takeHandoff('analyseHandoff')

  function current(): AnalyseHandoff | null {
    // A game that may not leave the app would lose that mark.
    if (!game.state.ready || record.origin?.exportBlock) return null
    const { fen, moves, newnotes: notes } = game.tree.buildSavePayload()
    const { stepIndex: step, currentNodeId: nodeId } = game.state
    const chessid = record.isKept ? record.save.savedChessid : ''
    return { fen, flip: turned.value, practice: null, game: { moves, notes, step, nodeId, chessid } }
  }

  onPage({
    onHide() {
      const left = current()
      if (left) handoffToAnalyse(left)
    },
    onShow: forget,
    onUnload() {
      forget()
      const left = owner !== currentUid() && game.state.maxStep > 0 && !record.isKept && current()
      if (left) keptAnalysis(owner).write(left)
    },
  })

  function load({ fen, game: kept }: Pick<AnalyseHandoff, 'fen' | 'game'>): void {
    if (!kept) return game.tree.start(parseStart(fen))
    game.tree.loadTree(readSavedTree({ fen, ...kept }))
    game.tree.jumpTo(kept.step, kept.nodeId)
    record.save.setRecord(kept.chessid)
  }

  /** Begins with what the page was opened for. */
  return (wanted: Pick<AnalyseHandoff, 'fen' | 'game'>): void => {
    owner = currentUid()
    const left = wanted.fen || wanted.game ? null : keptAnalysis(owner).take()
    load(left ?? wanted)
    if (!left) return
    turned.value = left.flip
    toast('已恢复上次未保存的分析')
  }
}
