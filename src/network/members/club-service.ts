import { isPlainObject, record } from '@/core/json'
import type { ClubCard, ClubChange, ClubTableChange, ClubTexts, GivenStatus } from '@/core/protocol/clubs'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import type { SendMessage } from '@/network/connection/send-message'
import { pageUntilShort, rowsOf } from '@/network/list-page'
import { normalizeClubCard, normalizeClubMember, normalizeClubRow, normalizeClubTable, normalizeLayoutCategories, type ClubInfo, type ClubTable } from './club-rows'

export const clubsAtOnce = 10
export const membersAtOnce = 20
const tablesAtOnce = 10
const clubsOfProvince = 50

/** Clubs, their people and their tables. */
export function createClubService({ sendMessage }: { sendMessage: SendMessage }) {
  const ask = (body: Parameters<typeof sendMessage<typeof routes.routeGetAssociation>>[1]) => sendMessage(routes.routeGetAssociation, body)
  const change = (body: ClubChange) => sendMessage(routes.routeUpdateAssociation, body)

  return {
    getClubs: async (op: 'my' | 'hot', page: number) =>
      pageUntilShort(await sendMessage(routes.routeGetAssociations, { page, op, psize: clubsAtOnce, province: null }), normalizeClubRow, clubsAtOnce),

    getClubsOf: async (province: string) =>
      rowsOf(await sendMessage(routes.routeGetAssociations, { page: 1, op: 'location', province, psize: clubsOfProvince })).map(normalizeClubRow),

    /** Throws what the user reads when it is refused. */
    async getClub(numbers: string): Promise<ClubInfo> {
      const reply = await ask({ op: 'init', numbers })
      if (!succeeded(reply) || !isPlainObject(reply.data)) throw new Error(reply.message || '加载失败')
      return normalizeClubCard(record<ClubCard>(reply.data))
    },

    getTables: async (numbers: string, page: number, psize = tablesAtOnce) =>
      pageUntilShort(await ask({ op: 'getTables', numbers, page, psize }), normalizeClubTable, psize),

    /** How the first `count` tables stand; [] without an answer. */
    getTableStatus: async (numbers: string, count: number): Promise<ClubTable[]> =>
      rowsOf(await ask({ op: 'getTableStatus', numbers, tableIndexs: Array.from({ length: count }, (_, index) => index) })).map(normalizeClubTable),

    getMembers: async (numbers: string, page: number, nickname: string) =>
      pageUntilShort(
        await ask({ op: 'getMembers', numbers, page, psize: membersAtOnce, ...(nickname && { nickname }) }), normalizeClubMember, membersAtOnce,
      ),

    /** Of an opening the branches, of 0 the openings; each may have a club that is about it. */
    async getLayoutCategories(pid: string | 0) {
      const reply = await sendMessage(routes.routeGetAssociationKjCategories, { pid })
      return succeeded(reply) ? normalizeLayoutCategories(reply.data) : []
    },

    createClub: (texts: ClubTexts) => sendMessage(routes.routeCreateAssociation, texts),
    joinClub: (numbers: string) => sendMessage(routes.routeJoinAssociation, { numbers }),
    leaveClub: (numbers: string) => sendMessage(routes.routeOutAssociation, { numbers }),
    editClub: (numbers: string, texts: ClubTexts) => change({ numbers, op: 'edit', ...texts }),
    setMemberStatus: (numbers: string, kickUid: string, status: GivenStatus) => change({ numbers, op: 'updateUser', status, kickUid }),
    changeTable: (numbers: string, table: ClubTableChange) => change({ numbers, op: 'updateTable', ...table }),
    /** Takes somebody from his seat before the game begins. */
    clearSeat: (numbers: string, tableIndex: number, kickUid: string) => sendMessage(routes.routeKickRoomByManager, { numbers, tableIndex, kickUid }),
  }
}
