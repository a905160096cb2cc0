/*
 * Asks for clubs, members, tables and opening categories, and sends the changes to them. Many
 * requests share one route and are told apart by their op field, which ask, list and change fill
 * in. Answers to questions come back normalized by club-rows, while the changes return the
 * server's reply untouched, so their callers must look at its result themselves.
 */
import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import type { ClubCard, ClubChange, ClubTableChange, ClubTexts, GivenStatus } from '@/core/protocol/clubs'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import type { SendMessage } from '@/network/connection/send-message'
import { allRowsOf, rowsOf, socketLists } from '@/network/list-page'
import { normalizeClubCard, normalizeClubMember, normalizeClubRow, normalizeClubTable, normalizeLayoutCategories, type ClubInfo, type ClubTable } from './club-rows'

export const clubsAtOnce = 10
export const membersAtOnce = 20
const tablesAtOnce = 10
/**
 * getClubsOf asks for a single page of this size, so it requests no clubs beyond the first 50 of a
 * province.
 */
const clubsOfProvince = 50

/** Clubs, their people and their tables. */
export function createClubService({ sendMessage }: { sendMessage: SendMessage }) {
  const list = socketLists(sendMessage)
  // The body type is the second parameter of sendMessage as instantiated for this one route, so
  // each op is checked against what the route accepts.
  const ask = (body: Parameters<typeof sendMessage<typeof routes.routeGetAssociation>>[1]) => sendMessage(routes.routeGetAssociation, body)
  const change = (body: ClubChange) => sendMessage(routes.routeUpdateAssociation, body)

  return {
    // province is sent as null here; the search by province is getClubsOf, with its own op.
    getClubs: (op: 'my' | 'hot', page: number) =>
      list(routes.routeGetAssociations, { page, op, psize: clubsAtOnce, province: null }, normalizeClubRow),

    getClubsOf: async (province: string) =>
      allRowsOf(await sendMessage(routes.routeGetAssociations, { page: 1, op: 'location', province, psize: clubsOfProvince })).map(normalizeClubRow),

    /** The provinces with clubs, and how many each has; empty when the service refuses to tell. */
    async countByProvince(): Promise<ReadonlyMap<string, number>> {
      const rows = rowsOf(await sendMessage(routes.routeGetAssociationProvinces, {}))
      // Should a province come twice, the later row wins, as the Map keeps one value per key.
      return new Map(rows.map(({ province, clubs }) => [textOf(province), numberOf(clubs)]))
    },

    /** Throws what the user reads when it is refused. */
    async getClub(numbers: string): Promise<ClubInfo> {
      const reply = await ask({ op: 'init', numbers })
      // A reply that succeeds but carries no object is treated like a refusal, since there would
      // be no card to show. The fixed text is used only when the server sends no message.
      if (!succeeded(reply) || !isPlainObject(reply.data)) throw new Error(reply.message || '加载失败')
      return normalizeClubCard(record<ClubCard>(reply.data))
    },

    // Pages through the tables with all they hold; getTableStatus asks again for tables by index,
    // without paging.
    getTables: (numbers: string, page: number, psize = tablesAtOnce) =>
      list(routes.routeGetAssociation, { op: 'getTables', numbers, page, psize }, normalizeClubTable),

    /** How the first `count` tables stand; [] without an answer. */
    getTableStatus: async (numbers: string, count: number): Promise<ClubTable[]> =>
      rowsOf(await ask({ op: 'getTableStatus', numbers, tableIndexs: Array.from({ length: count }, (_, index) => index) })).map(normalizeClubTable),

    getMembers: (numbers: string, page: number, nickname: string) =>
      list(routes.routeGetAssociation, { op: 'getMembers', numbers, page, psize: membersAtOnce, ...(nickname && { nickname }) }, normalizeClubMember),

    /** Of an opening the branches, of 0 the openings; each may have a club that is about it. */
    getLayoutCategories: async (pid: string | 0) =>
      normalizeLayoutCategories(allRowsOf(await sendMessage(routes.routeGetAssociationKjCategories, { pid }))),

    createClub: (texts: ClubTexts) => sendMessage(routes.routeCreateAssociation, texts),
    joinClub: (numbers: string) => sendMessage(routes.routeJoinAssociation, { numbers }),
    leaveClub: (numbers: string) => sendMessage(routes.routeOutAssociation, { numbers }),
    // Edits, member status and table changes all go through change and differ by op; the numbers
    // field says which club is meant.
    editClub: (numbers: string, texts: ClubTexts) => change({ numbers, op: 'edit', ...texts }),
    // kickUid names the member whose status is set, whichever status is given, not only one who is
    // removed.
    setMemberStatus: (numbers: string, kickUid: string, status: GivenStatus) => change({ numbers, op: 'updateUser', status, kickUid }),
    changeTable: (numbers: string, table: ClubTableChange) => change({ numbers, op: 'updateTable', ...table }),
    /** Takes somebody from his seat before the game begins. */
    clearSeat: (numbers: string, tableIndex: number, kickUid: string) => sendMessage(routes.routeKickRoomByManager, { numbers, tableIndex, kickUid }),
  }
}
