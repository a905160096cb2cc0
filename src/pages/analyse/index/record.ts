/*
 * Holds what is known of the analysed game as a record: its origin, its saved form, and the ways
 * in and out. An import ends in `begin`, which notes the origin and cuts the tie to any saved
 * record; `keep` and the export then draw on both.
 */
import { computed, proxyRefs, shallowRef, type Ref } from 'vue'
import { useTitledSave } from '@/components/analysis/titled-save'
import { useRecordExport } from '@/components/records/record-export'
import type { TreeGame } from '@/components/tree/move-tree'
import type { RecordTags } from '@/core/protocol/records'
import { recordDisplayTitle, recordResultOf } from '@/records/game-record'
import type { RecordExportSource } from '@/records/record-export'
import { useRecordImport, type ImportedRecord } from './record-import'

export type AnalyseRecord = ReturnType<typeof useAnalyseRecord>

/** The analysed game as a record: it comes from a file, is kept among the user's records, or leaves as a text. */
export function useAnalyseRecord(game: TreeGame, turned: Ref<boolean>) {
  const { tree } = game
  const { save, titleOf, submit } = useTitledSave(game)
  /** Where the game comes from; null when it began here. */
  const origin = shallowRef<ImportedRecord | null>(null)

  function begin(next: ImportedRecord | null): void {
    origin.value = next
    // Clearing the id makes the next `keep` open the dialog for a new record instead of
    // overwriting the one saved before.
    save.setRecord('')
    // Without a `flip` the board stays as the user turned it; an explicit false turns it back.
    if (next?.flip !== undefined) turned.value = next.flip
  }

  function firstTags(): RecordTags {
    const ownTitle = titleOf('研究拆解棋谱')
    if (!origin.value) return { title: ownTitle, redname: '', blackname: '', result: '4' }
    const { meta } = origin.value
    const { red, black, result } = meta
    return { title: recordDisplayTitle(meta, ownTitle), redname: red, blackname: black, result: `${result}` }
  }

  function exportSource(): RecordExportSource | null {
    if (!tree.liveChildren(0).length) return null
    // The form counts only once the game is saved and has a title. Its values are spread last, so
    // they win over the origin's, while other fields of the origin survive.
    const { title, redname, blackname, result } = save.form
    const saved = save.savedChessid && title
      ? { title: title.trim(), red: redname.trim(), black: blackname.trim(), result: recordResultOf(Number(result)) }
      : {}
    return { ...tree.exportSource(), meta: { ...origin.value?.meta, ...saved } }
  }

  return proxyRefs({
    save,
    origin,
    imports: useRecordImport(game, begin),
    exportText: useRecordExport(exportSource, () => origin.value?.exportBlock ?? ''),
    begin,
    /** It is among the user's records as it stands. */
    isKept: computed(() => save.savedChessid !== '' && !save.changed),
    // With an id the record is updated without asking; the first time, the dialog opens filled
    // with `firstTags`.
    keep(): void {
      if (save.savedChessid) void save.update()
      else save.openDialog(firstTags())
    },
    submit,
  })
}
