/*
 * Turns what the server tells of clubs, their tables, members and opening categories into the
 * shapes the rest of the program uses. The exported types are derived from the functions' results,
 * so changing a returned field changes the type with it. Smaller parts are nested: a card extends
 * a club row, a table holds seats, a category may hold a club. Where absence means something it
 * stays null instead of turning into 0 or an empty text.
 */
import { isPlainObject, numberOf, record, records, textOf, type FieldsOf } from '@/core/json'
import type { ClubCard, ClubMemberRow, ClubOpening, ClubRow, ClubTableRow, TableSeat } from '@/core/protocol/clubs'
import { profileAvatar } from '@/utils/pictures/avatar'

export type ClubRecord = ReturnType<typeof normalizeClubRow>
export type ClubInfo = ReturnType<typeof normalizeClubCard>
export type ClubMember = ReturnType<typeof normalizeClubMember>
/**
 * An empty seat is null in normalizeSeat's result; the type leaves that out, and ClubTable adds it
 * back for each seat.
 */
export type SeatPlayer = NonNullable<ReturnType<typeof normalizeSeat>>
export type LayoutCategory = ReturnType<typeof normalizeLayoutCategory>

export interface ClubTable {
  playing: { roomID: string; players: [SeatPlayer | null, SeatPlayer | null]; pgNum: number } | null
  /** null: nothing was told of it. Whoever may not know a password reads another text than "". */
  tableInfo: { password: string; info: string } | null
}

/** null for what is missing or no number. */
function countOf(value: unknown): number | null {
  // Number(null) and Number('') are both 0, so these are sorted out first. "12" gives 12, 0 stays
  // 0, "abc" gives null.
  return value === null || value === undefined || value === '' || !Number.isFinite(Number(value)) ? null : Number(value)
}

export function normalizeClubRow({ numbers, name, uid, nickname, usernum, isofficial, extra }: FieldsOf<ClubRow>) {
  return {
    numbers: textOf(numbers).trim(),
    name: textOf(name).trim(),
    /** Who leads it. */
    uid: textOf(uid),
    nickname: textOf(nickname).trim(),
    usernum: countOf(usernum),
    isOfficial: numberOf(isofficial) === 1,
    /** The city of an official one. */
    city: textOf(extra).trim(),
  }
}

/**
 * A card carries the fields of a club row as well, so those are read by normalizeClubRow and only
 * the additional ones here.
 */
export function normalizeClubCard(card: FieldsOf<ClubCard>) {
  const { notice, userStatus, tablenum, playTablesLength } = card
  return {
    ...normalizeClubRow(card),
    notice: textOf(notice).trim(),
    /** 1 member, 2 admin, 3 leader, -1 kept out; null for a visitor. */
    userStatus: countOf(userStatus),
    tablenum: countOf(tablenum),
    playTablesLength: countOf(playTablesLength),
  }
}

export function normalizeClubTable({ playing, tableInfo }: FieldsOf<ClubTableRow>): ClubTable {
  // The fields are read before the check below, but used only when tableInfo is a plain object.
  // That keeps a table without info (null) distinct from one whose password is empty.
  const { password, info } = record<NonNullable<ClubTableRow['tableInfo']>>(tableInfo)
  return {
    playing: isPlainObject(playing) ? normalizePlaying(playing) : null,
    tableInfo: isPlainObject(tableInfo) ? { password: textOf(password), info: textOf(info) } : null,
  }
}

function normalizePlaying({ roomID, players, pgNum }: FieldsOf<NonNullable<ClubTableRow['playing']>>): NonNullable<ClubTable['playing']> {
  // The first entry is red and the second black; further ones are dropped. Without an array both
  // are undefined and end up as null, so the pair has a fixed length: one player in the first seat
  // gives [player, null].
  const [red, black] = Array.isArray(players) ? players.map(normalizeSeat) : []
  return { roomID: textOf(roomID), players: [red ?? null, black ?? null], pgNum: numberOf(pgNum) }
}

function normalizeSeat(seat: unknown) {
  const { uid, nickname, avatar, away } = record<TableSeat>(seat)
  // A missing, empty or 0 uid marks a free seat. Only the number 1 counts as away, not the text
  // "1".
  return uid ? { uid: textOf(uid), nickname: textOf(nickname), avatar: profileAvatar(avatar), isAway: away === 1 } : null
}

/**
 * The status comes from status if that holds a number, 0 included, else from userStatus. The two
 * flags pass through Number first because Boolean("0") would be true, while Number("0") is 0 and
 * so false.
 */
export function normalizeClubMember({ uid, nickname, avatar, userStatus, status, strengthname, isLogin, isQvxVip }: FieldsOf<ClubMemberRow>) {
  return {
    uid: textOf(uid),
    nickname: textOf(nickname),
    avatar: profileAvatar(avatar),
    status: countOf(status) ?? countOf(userStatus),
    strengthname: textOf(strengthname).trim(),
    isLogin: Boolean(Number(isLogin)),
    isQvxVip: Boolean(Number(isQvxVip)),
  }
}

export function normalizeLayoutCategories(rows: unknown) {
  return records<ClubOpening>(rows).map(normalizeLayoutCategory)
}

/**
 * A category without a club still runs through normalizeClubRow; the empty number that results is
 * what turns its club into null.
 */
function normalizeLayoutCategory({ id, name, hasChild, associationInfo }: FieldsOf<ClubOpening>) {
  const club = normalizeClubRow(record<ClubRow>(associationInfo))
  return { id: textOf(id), name: textOf(name).trim(), hasChild: numberOf(hasChild), club: club.numbers ? club : null }
}
