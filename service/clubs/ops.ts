/*
 * Answers the club requests that come over the socket. Handlers read the raw fields with the
 * readers of wire/input and hand the values to clubs or clubTables, along with the caller's uid
 * where rights matter. Requests that bundle several actions look theirs up by op in a table of
 * functions, so just the chosen one runs and reads its own fields. Where a seat has to be cleared,
 * that follows the change to the membership, so that a refusal there leaves the seat alone.
 */
import { clubStatuses, type ClubCard, type ClubChange, type ClubMemberRow, type ClubQuery, type ClubRow, type ClubsQuery, type ClubTexts } from '@/core/protocol/clubs'
import type { Operations, Service } from '../service'
import { badRequest } from '../core/refusal'
import { codeOf, entryOf, list, needed, page, text, uid as readId, whole, type Asked } from '../wire/input'
import { say, socketOps, type Call } from '../wire/registry'
import { clubRow } from './club-row'
import type { Club, ClubView } from './clubs'

const psize = 10
const membersAtOnce = 20

/**
 * Functions and not values, because needed(province) must run for location alone; my and hot come
 * without a province.
 */
function viewOf(uid: number, { op, province }: Asked<ClubsQuery>): ClubView {
  const views: Readonly<Record<ClubsQuery['op'], () => ClubView>> = {
    my: () => ({ of: 'member', uid }),
    hot: () => ({ of: 'all' }),
    location: () => ({ of: 'province', province: needed(province, 40) }),
  }
  return entryOf(views, op)()
}

/**
 * Bounds for raw input; the club's own limits on length follow in checkTexts.
 */
const textsOf = ({ name, notice }: Asked<ClubTexts>) => ({ name: text(name, 200), notice: text(notice, 2000) })

/** Four digits, or "" for the number -1. */
function passwordOf(value: unknown): string {
  if (value === -1) return ''
  // The digits must come as a string, which keeps leading zeros: "0012" passes, while the number
  // 1234 and the string "-1" are refused.
  if (typeof value !== 'string' || !/^\d{4}$/.test(value)) throw badRequest('请输入 4 位数字')
  return value
}

export function clubOperations({ accounts, clubs, clubTables, members }: Service): Operations {
  const row = (club: Club): ClubRow => clubRow(club, accounts)

  function card(club: Club, uid: number): ClubCard {
    // Undefined for a visitor, and the spread below then leaves the field out; somebody kept out
    // still gets his status.
    const userStatus = clubs.statusOf(uid, club.numbers)
    return {
      ...row(club), notice: club.notice, ...(userStatus && { userStatus }), tablenum: club.tables, playTablesLength: clubTables.countInUse(club.numbers),
    }
  }

  function people({ uid }: Call, number: number, body: Asked<ClubQuery>): ClubMemberRow[] {
    return clubs.people(number, text(body.nickname, 50), page(body, membersAtOnce)).map(({ uid: who, status }) => {
      const { nickname, avatar, strengthname, isLogin, isQvxVip } = members.row(who, uid)
      return { uid: who, nickname, avatar, strengthname, isLogin, isQvxVip, userStatus: status, status }
    })
  }

  return {
    socket: socketOps({
      'game.gameHandler.getAssociations': { who: 'any', run: ({ uid }, body) => clubs.page(viewOf(uid, body), page(body, psize)).map(row) },
      'game.gameHandler.getAssociationProvinces': { who: 'any', run: () => clubs.provinces() },
      'game.gameHandler.getAssociation': {
        who: 'any',
        run(call, body) {
          // Comes before the choice of op, so that none of the four is answered for a club that
          // doesn't exist.
          const club = clubs.need(readId(body.numbers))
          const answers = {
            init: () => card(club, call.uid),
            getTables: () => clubTables.page(call.uid, club.numbers, page(body, psize)),
            // Places start at 0: with 10 tables the highest allowed is 9.
            getTableStatus: () => clubTables.rows(call.uid, club.numbers, list(body.tableIndexs).map((place) => whole(place, { max: club.tables - 1 }))),
            getMembers: () => people(call, club.numbers, body),
          } satisfies Record<ClubQuery['op'], () => unknown>
          return entryOf(answers, body.op)()
        },
      },
      'game.gameHandler.createAssociation': {
        who: 'user',
        mostAnHour: 20,
        run: ({ uid }, body) => ({ numbers: clubs.create(uid, textsOf(body)).numbers }),
      },
      'game.gameHandler.joinAssociation': {
        who: 'user',
        mostAnHour: 200,
        run: ({ uid }, { numbers }) => say(clubs.join(uid, readId(numbers)) ? '已加入棋社' : '您已在该棋社中', null),
      },
      'game.gameHandler.outAssociation': {
        who: 'user',
        run({ uid }, { numbers }) {
          const number = readId(numbers)
          clubs.leave(uid, number)
          clubTables.clearSeat(uid, number)
          return say('已退出棋社', null)
        },
      },
      'game.gameHandler.updateAssociation': {
        who: 'user',
        run({ uid }, body) {
          const number = readId(body.numbers)
          const changes: Readonly<Record<ClubChange['op'], () => void>> = {
            edit: () => clubs.edit(uid, number, textsOf(body)),
            updateUser() {
              const target = readId(body.kickUid)
              const status = codeOf(body.status, clubStatuses)
              // A leader comes from create or by inheritance, so a request can't name one.
              if (status === clubStatuses.leader) throw badRequest()
              clubs.changeStatus(uid, number, target, status)
              if (status === clubStatuses.keptOut) clubTables.clearSeat(target, number)
            },
            updateTable() {
              const place = whole(body.tableIndex)
              // One request does one thing: with a password present, info is ignored, even when
              // both are sent.
              if (body.password !== undefined) clubTables.lock(uid, number, place, passwordOf(body.password))
              else clubTables.describe(uid, number, place, text(body.info, 1000))
            },
          }
          entryOf(changes, body.op)()
          return null
        },
      },
      'game.gameHandler.kickRoomByManager': {
        who: 'user',
        run({ uid }, { numbers, tableIndex, kickUid }) {
          clubTables.kick(uid, readId(numbers), whole(tableIndex), readId(kickUid))
          return null
        },
      },
    }),
  }
}
