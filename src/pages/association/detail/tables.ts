import { shallowRef } from 'vue'
import { useWhileSeen } from '@/components/while-seen'
import { onPage } from '@/kit/pages'
import type { ClubTable } from '@/network/members/club-rows'
import { usePagedList, type ListPage } from '@/utils/paged-list'

const pollMs = 3000

interface Source {
  getTables(page: number): Promise<ListPage<ClubTable>>
  /** How the first tables stand. */
  getStatus(count: number): Promise<readonly ClubTable[]>
}

export function seatsTaken({ playing }: ClubTable): number {
  return playing?.players.filter(Boolean).length ?? 0
}

/** All tables of a club; while the page is seen, the seats are asked about every few seconds. */
export function useClubTables({ getTables, getStatus }: Source) {
  const tables = usePagedList(getTables)
  /** How many sat at each when the user came or pulled the list down: no table moves under his finger. */
  const settled = shallowRef<readonly number[]>([])
  const settle = () => void (settled.value = tables.list.map(seatsTaken))

  async function loadAll(): Promise<void> {
    await tables.refresh()
    while (!tables.finished && !tables.error) await tables.load()
    settle()
  }

  /** What fails is asked again the next time. */
  async function updateSeats(): Promise<void> {
    const { list } = tables
    if (list.length === 0) return
    const rows = await getStatus(list.length).catch(() => [])
    // The user has pulled the list down meanwhile.
    if (tables.list !== list) return
    for (const [index, { playing, tableInfo }] of rows.entries()) {
      const table = list[index]
      if (table) Object.assign(table, { playing, ...(tableInfo && { tableInfo }) })
    }
  }

  onPage({ onShow: () => void updateSeats().then(settle) })
  useWhileSeen(pollMs, updateSeats)

  return { tables, settled, loadAll, updateSeats }
}
