/*
 * Tells which errno goes with the data of an answer, so that a list can say that it has ended. A
 * table gives the errno by the name of the route or API, either fixed or worked out from the
 * request's body where one name serves several lists. It is looked up only for an empty array;
 * whatever else is answered gets 0.
 */
import {
  errnoListEnd, errnoRecordListEnd, errnoSignInListEnd, errnoTeacherLessonsEnd, errnoTeacherListEnd,
} from '@/core/protocol/errno'
import type { ApiName } from '@/core/protocol/api-ops'
import type { Route } from '@/core/protocol/socket-ops'
import type { Body } from './input'

/**
 * A function is for names whose end depends on what was asked: getEventList ends with errnoListEnd
 * when op is "newEventList", and with 0 for another op or none. The body's fields are only
 * compared, so a value of the wrong type falls to 0 as well.
 */
type Ends = Partial<Record<Route | ApiName, number | ((body: Body) => number)>>

/** What an empty page answers. Lists that aren't named here answer errno 0 and []. */
const ends: Ends = {
  'search/getLesson': errnoListEnd,
  'comment/getCommentList': errnoListEnd,
  'comment/getReplyList': errnoListEnd,
  'lesson/getEvaluateList': errnoListEnd,
  'teacher/getEvaluateList': errnoListEnd,
  'mylesson/newLesson': errnoListEnd,
  'mylesson/relateLesson': errnoListEnd,
  'teachercenter/getTestList': errnoListEnd,
  'income/getOrders': errnoListEnd,
  'income/getVip': errnoListEnd,
  'income/getCash': errnoListEnd,
  'income/other': errnoListEnd,
  'income/getLessoncashlog': errnoListEnd,
  'mycoin/getList': errnoListEnd,
  'commission/commissionlog': errnoListEnd,
  'commission/cashlog': errnoListEnd,
  'copper/flowList': errnoListEnd,
  'team/getList': errnoListEnd,
  'coupon/getCoupons': errnoListEnd,
  'getcoupon/getCoupons': errnoListEnd,
  'history/getHistory': errnoListEnd,
  'game.gameHandler.getChatList': errnoListEnd,
  'game.gameHandler.getSystemNoticeList': errnoListEnd,
  'game.gameHandler.getPrizeList': errnoListEnd,
  'game.gameHandler.getCommentList': errnoListEnd,
  'game.gameHandler.getCollectList': errnoListEnd,
  'game.gameHandler.getFollowsFans': errnoListEnd,
  'game.gameHandler.blackList': errnoListEnd,
  'game.gameHandler.getPaihangList': errnoListEnd,
  'game.gameHandler.getMemberAllInfo': errnoListEnd,
  'ws.wsHandler.getScoreRecord': errnoListEnd,
  'ws.wsHandler.getReports': errnoListEnd,
  'ws.wsHandler.getFeedback': errnoListEnd,
  'ws.wsHandler.getEventList': ({ op }) => (op === 'newEventList' ? errnoListEnd : 0),
  'ws.wsHandler.getCollects': ({ type }) => (type === 'lesson' || type === 'teacher' ? errnoListEnd : 0),
  'ws.wsHandler.getSelfChesses': errnoRecordListEnd,
  'ws.wsHandler.searchChess': errnoRecordListEnd,
  'teacherlist/getTeachers': errnoTeacherListEnd,
  'teacher/getLessonList': errnoTeacherLessonsEnd,
  'qiandao/getPaihangList': errnoSignInListEnd,
  'qiandao/getRewardList': errnoSignInListEnd,
}

/** The errno of an answer's data: 0 unless it is a page without rows that ends its list. */
export function listEnd(name: Route | ApiName, body: Body, data: unknown): number {
  // An object, null or undefined is no page, and a page with rows may have another after it,
  // however few they are.
  if (!Array.isArray(data) || data.length > 0) return 0
  // A name without an entry gets 0, so a new list that has to end with another errno needs one
  // above.
  const end = ends[name] ?? 0
  return typeof end === 'number' ? end : end(body)
}
