/*
 * Loads a stored record into the tree and derives what the page tells about it. The raw data is
 * the one source: summary, facts, outcome and the user's side are computed from it and follow when
 * it is replaced. Loading fills the data, then turns the board, then builds the tree, and last
 * marks the record as the user's own where the service says so. When a save gives the record a new
 * id, the data is read again, but the tree is left alone. Both readings share one guard, so a late
 * reply can't overwrite a newer one.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch, type Ref } from 'vue'
import { recordCardDesc } from '@/components/records/record-card'
import { useRecordExport } from '@/components/records/record-export'
import { matchRecordRowVm } from '@/components/records/record-row'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeSave } from '@/components/tree/tree-save'
import { isPlainObject, numberOf, record, type FieldsOf } from '@/core/json'
import { Newest } from '@/core/late'
import type { ChessData, RecordTags } from '@/core/protocol/records'
import { toast } from '@/kit/dialogs'
import { dataOf } from '@/network/api/api-reply'
import { exportBlockReason } from '@/records/export-block'
import { recordResultOf } from '@/records/game-record'
import { formatPgnDate, type RecordExportSource } from '@/records/record-export'
import type { Side } from '@/rules/board'
import { readSavedTree } from '@/rules/tree/build-tree'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, recordService } from '@/wiring'
import { toRecordSummary, viewSideForUser } from './record-summary'

const failed = '棋谱加载失败'

/**
 * A result of 4 and a missing one both end as null, so no outcome is shown.
 */
const outcomes: Readonly<Record<RecordTags['result'], Side | 'draw' | null>> = { 1: 'red', 2: 'black', 3: 'draw', 4: null }

export type DetailRecord = ReturnType<typeof useDetailRecord>

/** The stored record on the page; once the user has saved a copy of somebody else's, that copy. */
export function useDetailRecord(game: TreeGame, turned: Ref<boolean>, openedId: string) {
  const { tree } = game
  const save = useTreeSave(game, 'chess')
  /** As the service keeps it. */
  const data = shallowRef<FieldsOf<ChessData> | null>(null)
  const loading = ref(false)
  const fault = ref('')
  /** Of its main line. */
  const plies = ref(0)
  /** The last position of its main line. */
  const lastId = ref(0)
  // Each begin makes the earlier readings outdated; their isCurrent then says no.
  const readings = new Newest()

  // An id from saving goes before the one that the page was opened with, so later actions work on
  // the copy.
  const chessid = computed(() => save.savedChessid || save.pendingSaveAsChessid || openedId)
  /** The user's own: saving changes it. */
  const canEdit = computed(() => save.savedChessid !== '')
  const summary = computed(() => data.value && toRecordSummary(data.value))
  /** How it ended, how long it was, and when. */
  const facts = computed((): string[] => {
    if (!data.value) return []
    const { res, resClass, date } = matchRecordRowVm(data.value)
    // A last move by one side still opens a round: 51 plies make 26.
    const rounds = Math.ceil(plies.value / 2)
    // Drops what is false or empty, so an unknown result or a game without moves leaves no gap.
    return [resClass && res, rounds > 0 && `${rounds}回合`, date].flatMap((fact) => fact || [])
  })
  /** How the game ended, when its last position is on screen. */
  const outcome = computed((): Side | 'draw' | null => {
    // 0 stands for no last position, as before loading or in a record without moves.
    if (!lastId.value || game.state.currentNodeId !== lastId.value) return null
    return outcomes[summary.value?.result ?? '4']
  })
  const mySide = computed(() => data.value && viewSideForUser(data.value, currentUid()))

  async function load(): Promise<void> {
    if (!openedId) return fail('棋谱不存在')
    const isCurrent = readings.begin()
    fault.value = ''
    loading.value = true
    try {
      await ensureSocketConnected()
      const reply = await recordService.getChess({ chessid: openedId })
      // Checked right after the wait, before anything is written.
      if (!isCurrent()) return
      const { chessdata, canEdit: isOwn } = dataOf(reply)
      // A reply can arrive without a record; its own message is then preferred to the general one.
      if (!isPlainObject(chessdata)) return fail(reply.message || failed)
      const found = record<ChessData>(chessdata)
      data.value = found
      // mySide is computed from data, so this has to come after data is set.
      turned.value = mySide.value === 'black'
      tree.loadTree(readSavedTree({ fen: found.fen, moves: found.moves, notes: found.notes }))
      // Taken right after loading, while the tree holds just what was stored. Moves that the user
      // adds later change neither this count nor the last position.
      plies.value = tree.getState().maxStep
      lastId.value = tree.currentBranchIds().at(-1) ?? 0
      // Sets savedChessid, which makes canEdit true. The watcher below skips this id, as its data
      // has just been read.
      if (numberOf(isOwn) === 1) save.setRecord(openedId)
    } catch {
      if (isCurrent()) fail(failed)
    } finally {
      // An outdated reading must not end the loading sign of the one that replaced it.
      if (isCurrent()) loading.value = false
    }
  }

  function fail(text: string): void {
    fault.value = text
    toast(text)
  }

  /** A copy has players, title and comments of its own. */
  watch(() => save.savedChessid, async (id) => {
    if (id === openedId) return
    const isCurrent = readings.begin()
    const reply = await recordService.getChess({ chessid: id }).catch(() => null)
    const { chessdata } = reply ? dataOf(reply) : {}
    // If the copy can't be read, the data of the record before it stays on screen.
    if (isCurrent() && isPlainObject(chessdata)) data.value = record<ChessData>(chessdata)
  })

  // Replies that come after the page has gone write nothing and show no message.
  onScopeDispose(() => readings.cancel())

  function exportSource(): RecordExportSource | null {
    // Nothing to export before the data is there, or while no move leaves the first position.
    if (!summary.value || !tree.liveChildren(0).length) return null
    const { title, event, result, players, addtime } = summary.value
    // Seconds become milliseconds for Date; a time of 0 gives an empty date, not one in 1970.
    const date = addtime > 0 ? formatPgnDate(new Date(addtime * 1000)) : ''
    const names = { red: players?.red.name ?? '', black: players?.black.name ?? '' }
    return { ...tree.exportSource(), meta: { title, event, ...names, result: recordResultOf(Number(result)), date } }
  }

  return proxyRefs({
    save,
    chessid,
    canEdit,
    summary,
    facts,
    outcome,
    mySide,
    plies,
    loading,
    fault,
    /** For whoever gets a card of it. */
    cardDesc: computed(() => {
      const { redenginesimilar: redAi, blackenginesimilar: blackAi } = data.value ?? {}
      return recordCardDesc({ round: Math.ceil(plies.value / 2), redAi, blackAi })
    }),
    load,
    exportText: useRecordExport(exportSource, () => exportBlockReason(data.value, canEdit.value)),
  })
}
