/*
 * Asks about other users and sends what one does towards them: following, blocking, reporting.
 * Single records pass memberIn, which turns a refusal into null, and lists pass socketLists with
 * normalizeUserRow or unchanged. Several questions share a route and differ by op. follow and
 * black add the whole reply to what they read from it, so callers can still reach its message.
 */
import { isPlainObject, numberOf, record, textOf, type FieldsOf } from '@/core/json'
import type { ReportCategory } from '@/core/protocol/reports'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { asSent, socketLists } from '@/network/list-page'
import { profileAvatar } from '@/utils/pictures/avatar'
import { normalizeProfile, normalizeUserRow } from './member-rows'

type Uid = number | string

/**
 * Page size of the friend list and of the member search, which go over the same route.
 */
export const peopleAtOnce = 20

export type MemberService = ReturnType<typeof createMemberService>

/** Other people, and what one has to do with them. */
export function createMemberService({ sendMessage }: { sendMessage: SendMessage }) {
  const list = socketLists(sendMessage)
  // The same request answers getProfile and getMyQvxVip, each of which sends it anew.
  const askProfile = (infoUid: Uid) => sendMessage(routes.routeGetMemberAllInfo, { infoUid, op: 'init' })
  // Without a uid the key is left out instead of being sent as undefined. An empty text or 0
  // counts as no uid.
  const whose = (uid?: Uid) => (uid ? { infoUid: uid } : {})

  return {
    async getMemberInfo(uid: Uid) {
      const data = memberIn(await sendMessage(routes.routeGetMemberInfo, { uid }))
      // A refusal arrives as null and is passed on by &&, so callers must check before reading a
      // field. Fields not named here are kept as sent.
      return data && { ...data, uid: textOf(data.uid), nickname: textOf(data.nickname), avatar: profileAvatar(data.avatar) }
    },

    async getProfile(uid: Uid) {
      const data = memberIn(await askProfile(uid))
      // Does the same as getMemberInfo with another route and a fuller normalizer, which also
      // converts the counts.
      return data && normalizeProfile(data)
    },

    /** null: the service didn't tell. */
    async getMyQvxVip(uid: Uid): Promise<boolean | null> {
      const reply = await askProfile(uid)
      // A successful answer without the field gives false; only a refusal gives null, so callers
      // can keep what they knew before.
      return succeeded(reply) ? Boolean(dataOf(reply).isQvxVip) : null
    },

    async getProfileLessons(infoUid: Uid, page = 1) {
      // Imported on call, so the lesson code isn't loaded along with this service.
      const { normalizeLessonRow } = await import('@/network/lessons/lesson-rows')
      // The arrow hands on the row alone, so further arguments never reach normalizeLessonRow.
      return list(routes.routeGetMemberAllInfo, { infoUid, op: 'getLessons', page }, (row) => normalizeLessonRow(row))
    },

    getSelfChesses: (infoUid: Uid, page = 1) => list(routes.routeGetSelfChesses, { infoUid, page }, asSent),

    async follow(followUid: Uid, unfollow = false) {
      // Following and unfollowing are the same request; op is added only to unfollow and is
      // otherwise absent.
      const envelope = await sendMessage(routes.routeFollow, { followUid, ...(unfollow && { op: 'delete' }) })
      // status comes from the answer, not from what was asked, so it tells how things stand after
      // the change.
      return { ok: succeeded(envelope), status: numberOf(dataOf(envelope).status), envelope }
    },

    async black(blackUid: Uid) {
      const envelope = await sendMessage(routes.routeBlack, { blackUid })
      return { ok: succeeded(envelope), result: numberOf(dataOf(envelope).result), envelope }
    },

    report: (reportUid: Uid, type: ReportCategory, content: string) => sendMessage(routes.routeReport, { reportUid, type, content }),

    async getFollowsCounts(uid?: Uid) {
      // With op init the route tells the two totals; getFollowsFans sends the other ops to it for
      // the people themselves.
      const { fans, follows } = dataOf(await sendMessage(routes.routeGetFollowsFans, { op: 'init', ...whose(uid) }))
      return { fans: numberOf(fans), follows: numberOf(follows) }
    },

    getFollowsFans: (op: 'follows' | 'fans', uid?: Uid, page = 1) =>
      list(routes.routeGetFollowsFans, { op, page, ...whose(uid) }, normalizeUserRow),

    /** Those whom the user follows, online ones first. */
    getFriendList: (page: number) => list(routes.routeGetFriendList, { op: 'get', page, psize: peopleAtOnce }, normalizeUserRow, '好友加载失败'),

    /** By uid or a part of the name. */
    searchMembers: (words: string, page = 1) =>
      list(routes.routeGetFriendList, { op: 'searchMember', nickname: words, page, psize: peopleAtOnce }, normalizeUserRow),

    getBlackList: (uid?: Uid, page = 1) => list(routes.routeBlackList, { page, ...whose(uid) }, normalizeUserRow),
  }
}

/** null for a refusal. */
function memberIn<T>(reply: ResultRecord<T>): FieldsOf<T> | null {
  // Both checks are needed: a reply can succeed and still carry no object, and that too gives
  // null.
  return succeeded(reply) && isPlainObject(reply.data) ? record<T>(reply.data) : null
}
