import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { textOf } from '@/core/json'
import { Newest } from '@/core/late'
import type { RecordTags } from '@/core/protocol/records'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { queueModal } from '@/utils/modal-queue'
import { navigateBackOrHome } from '@/utils/navigation'
import { randomText } from '@/utils/random-text'
import { ensureSocketConnected, recordService } from '@/wiring'
import type { TreeGame } from './move-tree'

export type TreeSave = ReturnType<typeof useTreeSave>

const noTags: RecordTags = { title: '', redname: '', blackname: '', result: '4' }

export function hasTags(tags: RecordTags): boolean {
  return differ(tags, noTags)
}

function differ(tags: RecordTags, others: RecordTags): boolean {
  return tags.title !== others.title || tags.redname !== others.redname || tags.blackname !== others.blackname || tags.result !== others.result
}

/**
 * Keeps a game with variations among the user's records: the first save makes one, with what its dialog asks, all later
 * ones change it.
 */
export function useTreeSave(game: TreeGame, source: 'chess' | 'create' | 'analyse') {
  const { tree } = game
  const saving = ref(false)
  const dialogOpen = ref(false)
  const form = shallowRef(noTags)
  const savedChessid = ref('')
  /** The server has this new record, but not yet what the dialog says about it. */
  const pendingSaveAsChessid = ref('')
  const runs = new Newest()
  let attempt = ''
  let exitAfterSave = false
  let exiting = false

  /** The fault to show, "" for none. */
  async function send(tags: RecordTags | null, isCurrent: () => boolean): Promise<string> {
    const known = savedChessid.value || pendingSaveAsChessid.value
    const edits = tree.getEdits()
    const body = { ...tree.buildSavePayload(known, source), ...(!known && { attempt }) }
    await ensureSocketConnected()
    if (!isCurrent()) return ''
    const saved = await recordService.saveChess(body)
    if (!isCurrent()) return ''
    if (!succeeded(saved)) return saved.message || (pendingSaveAsChessid.value ? '棋谱内容保存失败，请重试' : '保存失败')
    const chessid = known || textOf(saved.data?.chessid)
    if (!chessid) return '保存失败：未返回棋谱编号'
    if (!savedChessid.value) pendingSaveAsChessid.value = chessid
    // What the user has emptied is sent, too.
    if (tags && (hasTags(tags) || differ(tags, form.value))) {
      const edited = await recordService.editChess({ ...tags, chessid })
      if (!isCurrent()) return ''
      if (!succeeded(edited)) return edited.message || '保存标签失败，请重试'
    }
    takeId(chessid)
    tree.markSaved(edits)
    return ''
  }

  /** Without tags those of the record stay. */
  async function save(tags: RecordTags | null): Promise<void> {
    if (saving.value || exiting) return
    const isCurrent = runs.begin()
    const isUpdate = savedChessid.value !== ''
    attempt ||= randomText(20)
    saving.value = true
    const fault = await send(tags, isCurrent).catch(() => '网络异常，请重试')
    if (!isCurrent()) return
    saving.value = false
    const leaves = exitAfterSave
    exitAfterSave = false
    // The record that waits for its tags begins with them next time.
    if (tags && (!fault || pendingSaveAsChessid.value)) form.value = tags
    if (fault) return toast(fault)
    dialogOpen.value = false
    if (tree.getState().changed) toast('已保存提交时内容，期间有新修改，请再次保存')
    else if (leaves) leave()
    else toast(isUpdate ? '已更新' : '已保存', { icon: 'success' })
  }

  function takeId(chessid: string): void {
    savedChessid.value = chessid
    pendingSaveAsChessid.value = ''
    attempt = ''
  }

  function leave(): void {
    if (exiting) return
    exiting = true
    void navigateBackOrHome()
  }

  onScopeDispose(() => runs.cancel())

  return proxyRefs({
    saving,
    dialogOpen,
    /** What the dialog begins with; after a save what was saved. */
    form,
    savedChessid,
    pendingSaveAsChessid,
    changed: computed(() => game.state.changed),
    /** Asks what to write about the record. A record that waits for that finds the answers of last time. */
    openDialog(tags: RecordTags = form.value): void {
      if (saving.value) return
      if (!pendingSaveAsChessid.value) form.value = tags
      dialogOpen.value = true
    },
    /** The user doesn't want to save after all, nor to leave. */
    cancel(): void {
      if (saving.value) return
      dialogOpen.value = false
      exitAfterSave = false
    },
    /** For the first save, which comes later. */
    keepTags(tags: RecordTags): void {
      form.value = tags
      dialogOpen.value = false
    },
    submit: (tags: RecordTags) => save({ ...tags }),
    update: () => save(null),
    /** Another game is on screen: that of this record, or with "" one that has none yet. */
    setRecord(chessid: string, tags = noTags): void {
      runs.cancel()
      saving.value = false
      form.value = tags
      takeId(chessid)
    },
    leave,
    /** Leaves the page; a changed game is asked about first, and `start` begins to save it. Who chooses neither button stays. */
    async confirmExit(question: { title: string; content: string; cancelText: string }, start: () => void): Promise<void> {
      if (saving.value) return toast('保存中…')
      if (exiting || exitAfterSave) return
      if (!tree.getState().changed) return leave()
      let isDismissed = false
      const wantsSave = await queueModal({ ...question, confirmText: '保存', onDismiss: () => void (isDismissed = true) })
      if (isDismissed || saving.value || exiting) return
      if (!wantsSave) return leave()
      exitAfterSave = true
      start()
    },
  })
}
