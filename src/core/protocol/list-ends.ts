/*
 * Maps the names of paged operations to the error number that marks the end of their list. An
 * entry is a plain number, or a function of the request where one operation serves several kinds
 * of list. listEnd looks a name up in that table, hands the request to such a function, and falls
 * back to 0 for a name without an entry.
 */
import { record, type FieldsOf, type PlainObject } from '../json'
import type { ApiName, ApiOps } from './api-ops'
import { errnoListEnd, errnoRecordListEnd, errnoSignInListEnd, errnoTeacherLessonsEnd, errnoTeacherListEnd } from './errno'
import type { Route, SocketOps } from './socket-ops'

type Ops = SocketOps & ApiOps

/**
 * Keys are checked against the known operations, so a misspelled name doesn't compile, and a
 * function entry gets the request fields of its own operation.
 */
type Ends = { readonly [Name in Route | ApiName]?: number | ((asked: FieldsOf<Ops[Name]['req']>) => number) }

/** With which number, and an empty list, a page answers that lies behind the last one. Lists that aren't named here answer errno 0. */
export const listEnds: Ends = {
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

/**
 * The same table under a looser type: listEnd gets its name as a plain string, and the lookup may
 * find nothing.
 */
const byName: Readonly<Partial<Record<string, number | ((asked: PlainObject) => number)>>> = listEnds

/** The number with which a list ends; 0: it has none of its own. */
export function listEnd(name: string, asked: object | undefined): number {
  const end = byName[name] ?? 0
  // For example, getCollects asked with type 'lesson' gives 1, and with a type that is neither
  // lesson nor teacher 0; getSelfChesses gives 2003 whatever was asked.
  return typeof end === 'number' ? end : end(record(asked))
}
