import { memberOf } from '@/core/json'
import { sectionTypes, type SectionType } from '@/core/protocol/lessons'

interface SectionKind {
  name: string
  /** It has a file that is played, and that can be taken along. */
  plays: boolean
}

const kinds: Readonly<Record<SectionType, SectionKind>> = {
  [sectionTypes.video]: { name: '视频', plays: true },
  [sectionTypes.text]: { name: '图文', plays: false },
  [sectionTypes.audio]: { name: '音频', plays: true },
  [sectionTypes.link]: { name: '外链', plays: false },
}

/** null: this app doesn't know the type. */
export function sectionKind(type: unknown): SectionKind | null {
  const known = memberOf(Object.values(sectionTypes), type)
  return known ? kinds[known] : null
}
