/*
 * Answers requests about people: their rows and cards, lessons, friends, follows and reports. What
 * comes in the body is read and checked first, then the stores are asked, and the people found
 * become rows as the asker sees them. Operations open to 'any' also serve visitors, who have no
 * number of their own, so there the code has to ask for a login where one is needed.
 */
import type { FollowsQuery } from '@/core/protocol/members'
import { reportCategories } from '@/core/protocol/reports'
import { engineGrades, gradeOf } from '../common/grades'
import { badRequest, loginNeeded, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { entryOf, needed, oneOf, page, text, uid as readUid, whole, type Asked } from '../wire/input'
import { apiOps, socketOps } from '../wire/registry'

const psize = 20

export function memberOperations({ accounts, follows, learning, lessonView, members, reports }: Service): Operations {
  /** Somebody else who exists. */
  function other(uid: number, target: unknown, refusal: string): number {
    const found = accounts.get(readUid(target)).uid
    // Compares the number of the account found, after a number that nobody has was already
    // refused.
    if (found === uid) throw refuse(refusal)
    return found
  }

  function followLists(uid: number, body: Asked<FollowsQuery>) {
    // A visitor has to name somebody, because without `infoUid` the lists are the asker's own.
    if (!uid && !body.infoUid) throw loginNeeded()
    const whose = accounts.get(whole(body.infoUid, { min: 1, or: uid })).uid
    // Functions, so that only the list asked for is read.
    const lists = {
      init: () => follows.counts(whose),
      follows: () => follows.followed(whose, page(body, psize)).map((one) => members.row(one, uid)),
      fans() {
        // Whose fans they are and who looks at them may differ: `status` is always about the
        // asker.
        const rows = follows.fans(whose, page(body, psize)).map((one) => members.row(one, uid))
        // Among one's own fans 1 is somebody to follow back.
        return body.infoUid ? rows : rows.map((row) => ({ ...row, status: row.status || (1 as const) }))
      },
    } satisfies Record<FollowsQuery['op'], () => unknown>
    // `op` comes from the app, so it is looked up among the lists and not trusted to be one of
    // them.
    return entryOf(lists, body.op)()
  }

  return {
    socket: socketOps({
      'game.gameHandler.getMemberInfo': { who: 'user', run: (call, body) => members.card(readUid(body.uid), call.uid) },
      'game.gameHandler.getMemberInfos': {
        who: 'user',
        run(call, body) {
          const row = members.row(readUid(body.uid), call.uid)
          // The number is added here and not in `members.row`, which also makes the rows that
          // others see.
          return row.uid === call.uid ? { ...row, mobile: accounts.get(row.uid).mobile ?? '' } : row
        },
      },
      'game.gameHandler.getMemberAllInfo': {
        who: 'any',
        run(call, body) {
          // Looked up before `op` is, so an unknown person is refused for lessons as well.
          const { uid } = accounts.get(readUid(body.infoUid))
          if (body.op === 'init') return members.card(uid, call.uid)
          if (body.op !== 'getLessons') throw badRequest()
          // Somebody who hides his lessons looks like one who has none; the asker gets no refusal.
          if (!members.shows(uid, call.uid, 'show_lesson')) return []
          return learning.lessonsOf(uid, page(body, psize)).map((lesson) => lessonView.row(lesson, call))
        },
      },
      'game.gameHandler.getFriendList': {
        who: 'user',
        run({ uid }, body) {
          if (body.op === 'get') return members.friends(uid, page(body, psize))
          if (body.op !== 'searchMember') throw badRequest()
          return accounts.search(needed(body.nickname, 40), page(body, psize)).map((found) => members.row(found, uid))
        },
      },
      'game.gameHandler.follow': {
        who: 'user',
        mostAnHour: 500,
        run({ uid }, { followUid, op }) {
          const target = other(uid, followUid, '不能关注自己')
          // Whatever isn't 'delete' follows, also a missing `op`.
          follows.set(uid, target, op !== 'delete')
          // Read after the change: following somebody who already follows back gives 2, and ending
          // it gives 0.
          return { status: follows.state(uid, target) }
        },
      },
      'game.gameHandler.getFollowsFans': { who: 'any', run: ({ uid }, body) => followLists(uid, body) },
      'ws.wsHandler.getReports': {
        who: 'user',
        run({ uid }, body) {
          // There are no reports of another type.
          if (whole(body.type, { or: 1 }) !== 1) throw badRequest()
          // The nickname is the one the person has now, not the one he had when he was reported.
          return reports.page(uid, page(body, psize)).map(({ id = 0, target, at, status, category, content, remark, managetime }) => (
            { id, nickname: accounts.get(target).nickname, addtime: at, status, category, content, remark, managetime }
          ))
        },
      },
      'game.gameHandler.report': {
        who: 'user',
        mostAnHour: 100,
        run({ uid }, { reportUid, type, content }) {
          // The person is checked before the category, and both before anything is filed.
          reports.file(uid, other(uid, reportUid, '不能举报自己'), oneOf(type, reportCategories), text(content, 500))
          return null
        },
      },
    }),
    api: apiOps({
      /** What a strength is called; "" before it is known. */
      'self/get_engine_name': {
        who: 'any',
        run(_call, body) {
          const engine = whole(body.engine, { min: -1 })
          // -1 is let in as well as 0, and both give "".
          return engine > 0 ? gradeOf(engineGrades, engine) : ''
        },
      },
    }),
  }
}
