import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeSave } from '@/components/tree/tree-save'
import { cachedUserCard } from '@/components/user/user-card'
import type { RecordTags } from '@/core/protocol/records'
import { toast } from '@/kit/dialogs'

/** Saves an analysed game, which needs a title. */
export function useTitledSave(game: TreeGame) {
  const save = useTreeSave(game, 'analyse')
  return {
    save,
    /** The title that the user is offered: whose it is, and `what`. */
    titleOf(what: string): string {
      return `${cachedUserCard().nickname.trim() || '我'}的${what}`
    },
    submit(tags: RecordTags): void {
      const title = tags.title.trim()
      if (!title) return toast('请填写棋谱标题')
      // Where the dialog comes again it asks for a record of its own.
      if (save.savedChessid) save.setRecord('')
      void save.submit({ ...tags, title })
    },
  }
}
