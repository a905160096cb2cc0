import path from 'node:path'
import type { Plugin } from 'vite'

/** To fetch another file takes a page as long as so many characters of source that it doesn't need. */
const fileCost = 5_000

export interface Source {
  size: number
  imports: readonly string[]
  /** Asked for by an `import()`, or by the document. */
  isEntry: boolean
}

interface Group {
  sources: string[]
  size: number
  /** The entries that need it. */
  users: Set<string>
}

/** By source, the largest one in the same file; what is alone in its own has none. All that `home`, the first page, needs is one file. */
export function groupSources(sources: ReadonlyMap<string, Source>, home: string): Map<string, string> {
  const groups = new Map<string, Group>()
  const first: string[] = []
  for (const [id, users] of usersOf(sources)) {
    if (users.has(home)) {
      first.push(id)
      continue
    }
    const { size = 0, isEntry = false } = sources.get(id) ?? {}
    // What one entry alone needs is in its own file.
    const name = isEntry ? id : users.size === 1 ? [...users].join() : [...users].sort().join()
    const group = groups.get(name) ?? { sources: [], size: 0, users: new Set(isEntry ? [] : users) }
    group.sources.push(id)
    group.size += size
    groups.set(name, group)
  }

  const groupOf = new Map([...groups.values()].flatMap((group) => group.sources.map((id) => [id, group] as const)))
  const isOwn = ({ sources: own }: Group): boolean => own.some((id) => sources.get(id)?.isEntry)
  const behind = (group: Group): Group[] => group.sources.flatMap((id) => sources.get(id)?.imports.flatMap((other) => groupOf.get(other) ?? []) ?? [])

  /** By way of a third one: as one file they would wait for a file that waits for them. */
  function isFarBehind(one: Group, other: Group): boolean {
    const seen = new Set([one, other])
    const next = behind(one)
    for (let group = next.pop(); group; group = next.pop()) {
      if (seen.has(group)) continue
      seen.add(group)
      const further = behind(group)
      if (further.includes(other)) return true
      next.push(...further)
    }
    return false
  }

  const shared = new Set([...groups.values()].filter((group) => !isOwn(group)))
  for (const group of [...shared].sort((a, b) => a.size - b.size)) {
    const partner = [...shared]
      .map((other) => ({ other, gain: other === group ? 0 : gainOf(group, other) }))
      .filter(({ gain }) => gain > 0)
      .sort((a, b) => b.gain - a.gain)
      .find(({ other }) => !isFarBehind(group, other) && !isFarBehind(other, group))?.other
    if (!partner) continue
    shared.delete(group)
    partner.sources.push(...group.sources)
    partner.size += group.size
    for (const user of group.users) partner.users.add(user)
    for (const id of group.sources) groupOf.set(id, partner)
  }
  return new Map([...first.map((id) => [id, home] as const), ...[...shared].flatMap(({ sources: all }) => {
    const largest = all.reduce((one, other) => ((sources.get(other)?.size ?? 0) > (sources.get(one)?.size ?? 0) ? other : one))
    return all.map((id) => [id, largest] as const)
  })])
}

/** By source, the entries that can't do without it. */
function usersOf(sources: ReadonlyMap<string, Source>): Map<string, Set<string>> {
  const users = new Map<string, Set<string>>()
  for (const [entry, { isEntry }] of sources) {
    if (!isEntry) continue
    const next = [entry]
    for (let id = next.pop(); id; id = next.pop()) {
      const own = users.get(id) ?? new Set<string>()
      if (own.has(entry)) continue
      users.set(id, own.add(entry))
      next.push(...(sources.get(id)?.imports ?? []))
    }
  }
  return users
}

/** What it brings to have two in one file. */
function gainOf(one: Group, other: Group): number {
  const both = [...one.users].filter((user) => other.users.has(user)).length
  return both * fileCost - (other.users.size - both) * one.size - (one.users.size - both) * other.size
}

/** Puts what pages share into few files: each of its own would make the first opening of a page wait for a hundred. */
export function partGroups(root: string): Plugin {
  let files = new Map<string, string>()
  const name = (id: string): string | null => {
    const largest = files.get(id)?.split('?')[0]
    return largest ? path.relative(path.join(root, 'src'), largest).replace(/\.\w+$/, '').replace(/\W+/g, '-').replace(/^-/, '') : null
  }
  return {
    name: 'part-groups',
    apply: 'build',
    config: () => ({
      build: { rolldownOptions: { output: { codeSplitting: { groups: [{ name, includeDependenciesRecursively: false }] } } } },
    }),
    buildEnd() {
      const sources = new Map<string, Source>()
      for (const id of this.getModuleIds()) {
        const info = this.getModuleInfo(id)
        if (!info) continue
        const isEntry = info.isEntry || info.dynamicImporters.length > 0
        sources.set(id, { size: info.code?.length ?? 0, imports: info.importedIds, isEntry })
      }
      const home = [...sources.keys()].find((id) => id.endsWith('/index.html')) ?? ''
      files = groupSources(sources, home)
    },
  }
}
