import { numberOf, records, textOf } from '@/core/json'
import type { CollectFolder } from '@/core/protocol/collections'

export type FolderTabs = ReturnType<typeof folderTabs>

/** The folders of a collection, as the tabs of a list. */
export function folderTabs(data: unknown) {
  return records<CollectFolder>(data).map((row) => {
    const [key, count] = [numberOf(row.id), numberOf(row.chessnums)]
    const name = textOf(row.name).trim() || (key ? '未命名分组' : '主目录')
    return { key, name, count, label: `${name} ${count}` }
  })
}
