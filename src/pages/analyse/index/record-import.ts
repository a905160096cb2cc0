import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { pickRecordFile, readPickedRecord, recordErrorText } from '@/components/records/record-file'
import type { TreeGame } from '@/components/tree/move-tree'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { recordDisplayTitle, recordMeta, type GameRecord, type RecordHeader, type RecordLibrary } from '@/records/game-record'
import { recordToTreeNodes } from '@/records/record-tree'
import { queueModal } from '@/utils/modal-queue'
import { trackEvent } from '@/utils/track'
import { usageEventRecordImport } from '@/utils/usage-events'

const noticeMs = 2500

/** Takes games from files into the analysis; `onLoaded` hears what the file says of one. */
export function useRecordImport(game: TreeGame, onLoaded: (meta: RecordHeader) => void) {
  const library = shallowRef<RecordLibrary | null>(null)
  const choosing = ref(false)

  async function load(record: GameRecord): Promise<void> {
    const isReplaced = game.tree.getNodes().length > 1
    if (isReplaced && !(await queueModal({ title: '导入棋谱', content: '导入将替换当前分析的着法树，确定？' }))) return
    const meta = recordMeta(record)
    game.tree.loadTree({ fen: record.fen, nodes: recordToTreeNodes(record), mainline: 'first' })
    onLoaded(meta)
    trackEvent(usageEventRecordImport, { src: 'file', fmt: record.format })
    const title = recordDisplayTitle(meta)
    const dropped = record.dropped ? `，${record.dropped} 步无法识别已略过` : ''
    toast(`已导入${title ? `「${title}」` : '棋谱'}${dropped}`, { ms: noticeMs })
  }

  async function open(): Promise<void> {
    const picked = await pickRecordFile()
    if (!picked) return
    showLoading('正在读取棋谱', true)
    const file = await readPickedRecord(picked).finally(hideLoading)
    if (file.kind === 'single') return load(file.record)
    library.value = file
    choosing.value = true
  }

  const tellFault = (error: unknown) => toast(recordErrorText(error))

  return proxyRefs({
    choosing,
    name: computed(() => library.value?.name ?? ''),
    entries: computed(() => library.value?.entries ?? []),
    open: () => open().catch(tellFault),
    async choose(index: number): Promise<void> {
      choosing.value = false
      try {
        if (library.value) await load(library.value.load(index))
      } catch (error) {
        tellFault(error)
      }
    },
  })
}
