import type { FolderTabs } from '@/components/collections/folder-tabs'
import type { RecordRowVm } from '@/components/records/record-row'
import type { ShareCard } from '@/core/protocol/share-card'
import { usePagedList, type ListPage, type PagedList } from '@/utils/paged-list'

/** What can be sent in a chat: a record, or the course of which its card tells. */
export interface ContentPickItem {
  card: ShareCard
  record?: RecordRowVm
}

export interface PickTab {
  key: 'own' | 'recent' | 'bought' | 'collect' | 'search'
  label: string
  list: PagedList<ContentPickItem>
  emptyText: string
}

/** All of one kind that can be chosen. */
export interface ContentPicks {
  readonly title: string
  readonly placeholder: string
  readonly tabs: readonly [PickTab, ...PickTab[]]
  /** What is searched for. */
  words: string
  /** Where the collected ones lie in folders. */
  readonly collected?: { readonly folders: FolderTabs; folder: number }
  /** Adds what only the thing's own page tells. */
  complete(card: ShareCard): Promise<ShareCard>
}

export function searchTab(list: PagedList<ContentPickItem>, words: string): PickTab {
  return { key: 'search', label: '搜索', list, emptyText: words ? '没有搜到相关内容' : '输入关键词搜索' }
}

export function pickList<Row>(load: (page: number) => Promise<ListPage<Row>>, itemsOf: (row: Row) => ContentPickItem[]): PagedList<ContentPickItem> {
  return usePagedList(async (page) => {
    const { rows, finished } = await load(page)
    return { rows: rows.flatMap(itemsOf), finished }
  })
}
