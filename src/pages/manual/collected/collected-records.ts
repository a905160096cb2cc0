import { useRecordListEdit } from '@/components/records/record-list-edit'
import { useRecordList } from '@/components/records/record-lists'
import { eventCollected } from '@/network/records/record-service'
import { recordService } from '@/wiring'
import { onChangeAbove } from '../change-above'
import { useRecordBatchExport } from '../export/record-batch-export'

/** The records in one of the user's folders. What he deletes there is collected no longer, and stays where it is. */
export function useCollectedRecords(folder: number) {
  const list = useRecordList('collect', folder)
  const cancel = (id: string[]) => recordService.updateCollect({ type: 'chess', id, collectType: 'cancel' })
  const edit = useRecordListEdit(list, cancel, () => void list.refresh())
  onChangeAbove(eventCollected, () => void list.renew())
  return { list, edit, exportRecords: useRecordBatchExport('collect', list, edit) }
}
