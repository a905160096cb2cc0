/*
 * Reads the rows of events and rank lists into fixed fields. An event is a tree node with a year
 * added, and a rank row is a member's row with his results added.
 */
import { numberOf, textOf, type PlainObject } from '@/core/json'
import { normalizeUserRow, readQvxVipFlag } from '@/network/members/member-rows'

/** A node in the tree of an event: its groups, rounds and games are counted. */
export function normalizeEventNode(row: PlainObject) {
  // Only a missing name gets the fallback text. Likewise `num` is read only where `nums` is
  // missing, so a `nums` of 0 stands.
  return {
    id: textOf(row.id),
    name: textOf(row.name ?? '未知'),
    haschild: numberOf(row.haschild),
    group: numberOf(row.group),
    round: numberOf(row.round),
    chesssum: numberOf(row.chesssum),
    nums: numberOf(row.nums ?? row.num),
  }
}

export function normalizeEventRow(row: PlainObject) {
  return { ...normalizeEventNode(row), year: numberOf(row.year) }
}

export type RankRecord = ReturnType<typeof normalizeRankRow>

export function normalizeRankRow(row: PlainObject) {
  // The member's fields come first, so the ones below replace any of the same name.
  return {
    ...normalizeUserRow(row),
    isQvxVip: readQvxVipFlag(row.isQvxVip),
    times: numberOf(row.times),
    num: numberOf(row.num),
    winscore: numberOf(row.winscore),
  }
}
