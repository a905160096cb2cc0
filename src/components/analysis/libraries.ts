import { libraryKinds, type LibraryKind } from '@/core/protocol/engine'

interface Library {
  name: string
  /** What stands over the column behind the moves. */
  column: string
  /** It knows scores, else how games have ended. */
  isScored: boolean
}

export const libraries: Readonly<Record<LibraryKind, Library>> = {
  [libraryKinds.masters]: { name: '大师库', column: '胜和负', isScored: false },
  [libraryKinds.amateurs]: { name: '业余库', column: '胜和负', isScored: false },
  [libraryKinds.cloud]: { name: '云库', column: '红方分数', isScored: true },
  [libraryKinds.named]: { name: 'Zanqo库', column: '分数', isScored: true },
}
