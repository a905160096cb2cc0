/*
 * Brings a game from a picked file or from the stored records into the analysis tree. Each pick
 * closes the sheets, loads what it needs and ends in `show`, which asks before replacing moves,
 * fills the tree and then tells the owner. A file with several games stops halfway: it is kept as
 * the library, and the user's choice from it goes on through `loadGame`. Two abort controllers
 * guard the waiting, one for leaving the page and one for a newer choice.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { loadStoredRecord } from '@/components/records/stored-record'
import type { TreeGame } from '@/components/tree/move-tree'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { recordDisplayTitle, recordMeta, type GameRecord, type RecordHeader, type RecordLibrary } from '@/records/game-record'
import { RecordImportError } from '@/records/record-import-error'
import { recordToTreeNodes } from '@/records/record-tree'
import { readSavedTree } from '@/rules/tree/build-tree'
import { queueModal } from '@/utils/modal-queue'
import { untilThere } from '@/utils/until-there'
import { trackEvent } from '@/utils/usage/track'
import { usageEventRecordImport } from '@/utils/usage/usage-events'
import { loadRecordReader, pickRecordFile, readPickedRecord, recordErrorText } from './record-file'

const noticeMs = 2500

export interface ImportedRecord {
  meta: RecordHeader
  /** Seen from black. */
  flip?: boolean
  /**
   * When set, the text is handed to the record's export as its block, and the kept-game code
   * neither hands over nor stores the game.
   */
  exportBlock?: string
}

/** Takes games from files and from the user's records into the analysis; `onLoaded` hears what is known of one. */
export function useRecordImport(game: TreeGame, onLoaded: (record: ImportedRecord) => void) {
  const open = ref(false)
  const library = shallowRef<RecordLibrary | null>(null)
  const choosing = ref(false)
  /** Whoever has left the page is asked and told nothing more. */
  const left = new AbortController()
  // Replaced at every fetch, whereas `left` lasts as long as the page.
  let choice = new AbortController()
  onScopeDispose(() => {
    left.abort()
    choice.abort()
  })

  /** What was chosen comes as soon as the line lets it; null for whoever has left, or has chosen something else. */
  async function fetched<T>(text: string, load: () => Promise<T>): Promise<T | null> {
    // The earlier fetch is aborted before its controller is replaced; afterwards nothing here
    // could reach it. The signal is held locally, so each call can later tell whether it is still
    // the newest: an overtaken one must not hide the loading notice of its successor.
    choice.abort()
    choice = new AbortController()
    const { signal } = choice
    showLoading(text, true)
    const found = await untilThere(load, {
      unwanted: signal,
      // An import error lies in the record itself, so it counts as lasting, unlike trouble with
      // the network.
      isLasting: (error) => error instanceof RecordImportError,
      onTrouble() {
        hideLoading()
        toast('网络不太好，恢复后自动导入棋谱', { ms: noticeMs })
      },
    }).finally(() => choice.signal === signal && hideLoading())
    return signal.aborted ? null : found
  }

  async function show(tree: Parameters<TreeGame['tree']['loadTree']>, imported: ImportedRecord, from: { src: string; fmt?: string }, dropped = 0): Promise<void> {
    if (left.signal.aborted) return
    // One node is just the start position, so nothing would be lost and no question is asked.
    const isReplaced = game.tree.getNodes().length > 1
    const content = `导入将替换当前分析的着法树，确定？${dropped ? `\n其中 ${dropped} 步无法识别，将被略过。` : ''}`
    if (isReplaced && !(await queueModal({ title: '导入棋谱', content, signal: left.signal }))) return
    // Comes only after consent, and before `onLoaded`: a refusal leaves both the tree and the
    // record's data untouched.
    game.tree.loadTree(...tree)
    onLoaded(imported)
    trackEvent(usageEventRecordImport, from)
    const title = recordDisplayTitle(imported.meta)
    toast(`已导入${title ? `「${title}」` : '棋谱'}${dropped ? `，${dropped} 步无法识别已略过` : ''}`, { ms: noticeMs })
  }

  function loadGame(record: GameRecord): Promise<void> {
    // Fails only if moves were dropped and none remain. A record with no moves and none dropped is
    // still taken, as a bare position.
    if (record.dropped > 0 && record.root.children.length === 0) throw new RecordImportError('棋谱里的着法都无法识别，未导入')
    return show([recordToTreeNodes(record), 'first'], { meta: recordMeta(record) }, { src: 'file', fmt: record.format }, record.dropped)
  }

  async function readFile(): Promise<void> {
    const picked = await pickRecordFile()
    if (!picked) return
    const text = '正在读取棋谱'
    const reader = await fetched(text, loadRecordReader)
    if (!reader) return
    showLoading(text, true)
    const file = await readPickedRecord(picked, reader).finally(hideLoading)
    // Reading can outlast the page, so this is tested again before anything is shown.
    if (left.signal.aborted) return
    if (file.kind === 'single') return loadGame(file.record)
    library.value = file
    choosing.value = true
  }

  async function loadStored(chessid: string): Promise<void> {
    const record = await fetched('正在载入棋谱', () => loadStoredRecord(chessid))
    if (record) await show([readSavedTree(record)], record, { src: 'app' })
  }

  /** Each begins with a choice that closes the sheet; a fault leaves the analysis as it was. */
  function chosen(run: () => Promise<void>): void {
    // Both sheets close before the work starts, so a question or notice doesn't appear behind
    // them.
    open.value = choosing.value = false
    run().catch((error: unknown) => void (left.signal.aborted || toast(recordErrorText(error))))
  }

  return proxyRefs({
    open,
    choosing,
    name: computed(() => library.value?.name ?? ''),
    entries: computed(() => library.value?.entries ?? []),
    pickFile: () => chosen(readFile),
    pickStored: (chessid: string) => chosen(() => loadStored(chessid)),
    // `loadGame` can throw before it returns a promise. The async wrapper turns that into a
    // rejection, which the catch in `chosen` reports. The library stays, so its index remains
    // valid for another pick.
    pickGame: (index: number) => chosen(async () => {
      if (library.value) await loadGame(library.value.load(index))
    }),
  })
}
