/** What users collect: records and positions, each in one folder; 0 is the folder that everybody has. */
import type { PageQuery } from './page-query'

export interface CollectFolder {
  id: number
  name: string
  /** How many records or positions lie in it. */
  chessnums: number
  /** Its place among the others. */
  sort: number
}

export interface CollectQuota {
  /** For records and for positions, each. */
  limit: number
  /** 1: the user has no limit. */
  vip: 0 | 1
  chess: number
  fen: number
}

export interface CollectedPosition {
  id: number
  /** Board part and side letter. */
  fen: string
  /** 1: seen from black's side. */
  reverse: 0 | 1
  /** Unix seconds. */
  addtime: number
  remark: string
  tags: { id: number; name: string }[]
  catid: number
}

export interface PositionTag {
  id: number
  name: string
  /** How many positions have it. */
  nums: number
}

type Id = number | string

export type CollectsQuery = PageQuery & (
  | { type: 'chess'; catid?: Id; title?: string }
  | ({ type: 'fen' } & ({ tagid: Id } | { keyword: string } | { catid: Id }))
  | { type: 'lesson' | 'teacher' }
)

/** `quotaAware` 1: the app knows `errnoCollectLimit` from positions. */
export type CollectsChange =
  | { type: 'chess'; id: Id | Id[]; collectType: 'add'; catid: Id }
  | { type: 'chess'; id: Id | Id[]; collectType: 'cancel' }
  | { type: 'fen'; fen: string | string[]; collectType: 'add'; catid: Id; reverse?: boolean; quotaAware?: 1 }
  | { type: 'fen'; fen: string | string[]; collectType: 'cancel'; quotaAware?: 1 }
  | { type: 'fen'; fen: string; collectType: 'remark'; remark: string }
  /** Collects a lesson or a teacher, or follows a player of the library; once more: no longer. */
  | { type: 'player' | 'lesson' | 'teacher'; id: Id }

/** What lies in a folder: records, where nothing is said. */
export const folderTypes = { chess: 1, fen: 2 } as const
export type FolderType = (typeof folderTypes)[keyof typeof folderTypes]

export type FolderRequest =
  | { type: 'getList'; ctype?: FolderType }
  | { type: 'add'; name: string; ctype?: FolderType }
  | { type: 'update'; id: Id; name: string }
  /** What lies in it is collected no longer. */
  | { type: 'delete'; id: Id }
  /** The new order of all but folder 0; answers the list. */
  | { type: 'sort'; ctype: FolderType; ids: Id[] }
  | { type: 'quota' }

export type TagRequest =
  | { type: 'getList' }
  | { type: 'add'; name: string }
  | { type: 'update'; id: Id; name: string }
  | { type: 'delete'; id: Id }
  /** By the ids of collected positions. */
  | { type: 'bind' | 'unbind'; fenids: Id[]; tagids: Id[] }
