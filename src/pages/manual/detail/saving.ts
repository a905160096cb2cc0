/*
 * Routes a save to one of three ends: updating the user's own record, reopening the dialog of a
 * pending copy, or asking before a new copy is made. Leaving goes through the same routes, so a
 * record is stored alike from the menu and on the way out.
 */
import type { TreeGame } from '@/components/tree/move-tree'
import type { RecordTags } from '@/core/protocol/records'
import { toast } from '@/kit/dialogs'
import { queueModal } from '@/utils/modal-queue'
import type { DetailRecord } from './record'

const leaving = {
  title: '退出',
  content: '当前棋谱已修改。「保存」保存到「我的创建」后退出；「取消」放弃修改直接退出。',
  cancelText: '取消',
}

export type DetailSaving = ReturnType<typeof useDetailSaving>

/** What the user adds to a record goes into his own one, or into a copy of somebody else's. */
export function useDetailSaving(game: TreeGame, record: DetailRecord) {
  const { tree } = game
  const { save } = record

  function copyTags(): RecordTags {
    // Before a summary exists the tags start out empty, with 4 as the result.
    const { title = '', result = '4', players } = record.summary ?? {}
    return { title, redname: players?.red.name ?? '', blackname: players?.black.name ?? '', result }
  }

  async function keep(): Promise<void> {
    if (save.saving || !save.changed) return
    // An empty tree is never stored: the save is cancelled and the user told why, as a declined
    // question below cancels it too.
    if (!tree.hasMoves()) {
      save.cancel()
      return toast('棋谱为空')
    }
    if (save.savedChessid) return save.update()
    if (save.pendingSaveAsChessid) return save.openDialog()
    const agreed = await queueModal({
      title: '保存棋谱', content: '保存当前棋谱至「我的创建」，保存后可在 棋谱→我的创建 查看', confirmText: '保存',
    })
    if (agreed) save.openDialog(copyTags())
    else save.cancel()
  }

  const leave = () => save.confirmExit(leaving, () => void keep())

  return {
    keep,
    leave,
    /** True: the page stays until the user has answered, or the record is saved. */
    holdsBack(): boolean {
      // A running save holds the page back as well, even if nothing else has changed.
      if (!save.changed && !save.saving) return false
      void leave()
      return true
    },
    async swapColors(): Promise<void> {
      // Just for the text: the first is the side to move now, the second the one after the swap.
      const [now, then] = tree.firstPosition().side === 'black' ? ['黑先', '红先'] : ['红先', '黑先']
      const agreed = await queueModal({
        title: '红黑互换',
        content: `当前棋谱${now}。将整谱着法红黑互换（变为${then}）并保存到原谱，用于修正老版本保存出错导致的红黑颠倒。确定？`,
        confirmText: '互换并保存',
      })
      // Asked again after the dialog, as a save may have begun while it was open.
      if (!agreed || save.saving) return
      // Stored at once, but only if the tree could be swapped; otherwise the user is told that it
      // doesn't apply.
      if (tree.swapColors()) await save.update()
      else toast('该棋谱不适用红黑互换')
    },
  }
}
