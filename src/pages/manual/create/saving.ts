/*
 * Decides when a new record may be stored and whether its tags have to be asked for first. Saving,
 * editing tags and leaving share one dialog, and a flag remembers why it was opened until it is
 * submitted.
 */
import type { TreeGame } from '@/components/tree/move-tree'
import { hasTags, type TreeSave } from '@/components/tree/tree-save'
import type { RecordTags } from '@/core/protocol/records'
import { toast } from '@/kit/dialogs'

/**
 * In plies: two make a round, so this is the 500 rounds that the message names.
 */
const mostPlies = 1000

const leaving = {
  title: '退出创建',
  content: '是否保存当前编辑？「保存」保存后退出；「不保存」放弃修改直接退出。',
  cancelText: '不保存',
}

export type CreateSaving = ReturnType<typeof useCreateSaving>

/** Keeps the new record; what the user writes about it goes along with its first save. */
export function useCreateSaving(game: TreeGame, save: TreeSave) {
  /** The dialog was opened to save, not only to write. */
  let savesOnSubmit = false

  // Tells the user the reason itself, so callers just stop on false.
  function canSave(): boolean {
    const { maxStep } = game.state
    if (maxStep === 0) toast('请先录入着法')
    else if (maxStep > mostPlies) toast('创建棋谱不能超过500回合')
    return maxStep > 0 && maxStep <= mostPlies
  }

  function openDialog(toSave: boolean): void {
    savesOnSubmit = toSave
    save.openDialog()
  }

  // A pending save-as id counts as well as a saved one.
  const isKept = () => Boolean(save.savedChessid || save.pendingSaveAsChessid)

  function saveAndLeave(): void {
    if (!canSave()) save.cancel()
    else if (isKept()) void save.submit(save.form)
    else openDialog(true)
  }

  return {
    keep(): void {
      if (!canSave()) return
      if (hasTags(save.form)) void save.submit(save.form)
      else openDialog(true)
    },
    editTags: () => openDialog(false),
    // Tags written before the first save are just held; once the record is kept, the same dialog
    // stores them at once.
    submit(tags: RecordTags): void {
      if (!savesOnSubmit && !isKept()) save.keepTags(tags)
      else if (canSave()) void save.submit(tags)
    },
    leave: () => save.confirmExit(leaving, saveAndLeave),
  }
}
