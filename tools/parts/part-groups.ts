import path from 'node:path'
import type { Plugin } from 'vite'

/** To fetch another file takes a page as long as so many characters of source that it doesn't need. */
const fileCost = 10_000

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
    const group = groups.get(name) ?? { sources: [], size: 0, users: new Set<string>() }
    for (const user of users) group.users.add(user)
    group.sources.push(id)
    group.size += size
    groups.set(name, group)
  }

  const groupOf = new Map([...groups.values()].flatMap((group) => group.sources.map((id) => [id, group] as const)))
  const isOwn = ({ sources: own }: Group): boolean => own.some((id) => sources.get(id)?.isEntry)
  const behind = (group: Group): Group[] => group.sources.flatMap((id) => sources.get(id)?.imports.flatMap((other) => groupOf.get(other) ?? []) ?? [])

  /** As the groups stand now. */
  const wholes = new Map<Group, Set<Group>>()

  /** With all that it can't do without. */
  function whole(group: Group): Set<Group> {
    const known = wholes.get(group)
    if (known) return known
    const all = new Set([group])
    for (const each of all) for (const next of behind(each)) all.add(next)
    wholes.set(group, all)
    return all
  }

  /** By way of a third one: as one file they would wait for a file that waits for them. */
  const isFarBehind = (one: Group, other: Group): boolean =>
    behind(one).some((next) => next !== one && next !== other && whole(next).has(other))

  /** What the users of one would load in vain with the other. */
  const wasteOf = (one: Group, other: Group): number => [...whole(other)].reduce((sum, each) => {
    const strangers = [...one.users].filter((user) => !each.users.has(user)).length
    return sum + strangers * (each === other ? each.size : each.size + fileCost)
  }, 0)

  function gainOf(one: Group, other: Group): number {
    const both = [...one.users].filter((user) => other.users.has(user)).length
    return both === 0 ? 0 : both * fileCost - wasteOf(one, other) - wasteOf(other, one)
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
    for (const id of group.sources) groupOf.set(id, partner)
    wholes.clear()
    const users = new Set([...group.users, ...partner.users])
    for (const each of whole(partner)) for (const user of users) each.users.add(user)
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
