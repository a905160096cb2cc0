import { useRecordBatchExport } from '@/components/records/record-batch-export'
import { useRecordListEdit } from '@/components/records/record-list-edit'
import { loadRecordListPage, type RecordQuery } from '@/components/records/record-lists'
import { usePagedList } from '@/utils/paged-list'
import { recordService } from '@/wiring'

/** The records in one of the user's folders. What he deletes there is collected no longer, and stays where it is. */
export function useCollectedRecords(folder: number) {
  const initial: RecordQuery = { title: '', catid: folder }
  const list = usePagedList((page, filters) => loadRecordListPage('collect', page, filters), initial)
  const edit = useRecordListEdit(list, (id) => recordService.updateCollect({ type: 'chess', id, collectType: 'cancel' }))
  return { list, edit, exportRecords: useRecordBatchExport('collect', list, edit) }
}
