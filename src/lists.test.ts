/*
 * Runs each paged list against a stubbed service, over HTTP and socket alike. A case sets `listed`
 * to the name of its call and `answer` to what the service says, and `reply` notes the request in
 * `asked`. It starts with a refusal, goes on to a full page, then to ends that must not count, and
 * last to the list's own end. The cases share these variables, so they must run one after another.
 */
import { expect, it, vi } from 'vitest'
import { record } from '@/core/json'
import { listEnd, listEnds } from '@/core/protocol/list-ends'
import { usePagedList, type ListPage, type PagedList } from '@/utils/paged-list'
import * as app from './wiring'

// Every list that pages load from the service: a refusal is no end of it.

app.buildSharedObjects()
/**
 * Static imports are hoisted and would run these modules before `buildSharedObjects`. The dynamic
 * ones here and below run after it.
 */
const {
  clubService, commentApi, deskApi, evaluationApi, eventRankService, forumApi, lessonApi, libraryService, rewardApi, teacherApi, treeService, walletApi,
} = await import('./page-services')
const { loadRecordListPage } = await import('./components/records/record-lists')
const { loadCollectedPositions } = await import('./components/collections/collected-positions')
const { createTutor, readTutorSource } = await import('./pages/practice/guide/tutor')
/**
 * Its methods give finished `PagedList` objects instead of page loaders, which is why the table
 * takes both kinds.
 */
const tutor = createTutor(readTutorSource({ cateType: 'player', infoUid: '7' }))

type Load = (page: number) => Promise<ListPage<unknown>>
/**
 * For a call that brings its whole list at once: the page number is ignored and the first answer
 * is marked finished, so its case stops once the rows are in.
 */
const all = (load: () => Promise<unknown[]>): Load => async () => ({ rows: await load(), finished: true })

const { accountService, computerApi, memberService, messageService } = app
/**
 * Each name must be exactly what the stubs receive: the method for a socket call, `controller/op`
 * for HTTP. With a slip in it the wanted call is refused, and its case fails at the first full
 * page. A name may stand here several times, once for each loader that reads the same call in its
 * own way.
 */
const lists: [name: string, list: Load | PagedList<unknown>][] = [
  ['ws.wsHandler.getScoreRecord', (page) => accountService.getScoreRecord(1, page)],
  ['ws.wsHandler.getCollects', (page) => accountService.getCollects('lesson', page)],
  ['ws.wsHandler.getCollects', (page) => accountService.getCollects('teacher', page)],
  ['ws.wsHandler.getCollects', (page) => loadRecordListPage('collect', page)],
  ['ws.wsHandler.getCollects', (page) => loadCollectedPositions({ catid: 0 }, page, 12)],
  ['ws.wsHandler.getReports', (page) => accountService.getReports(1, page)],
  ['ws.wsHandler.getFeedback', (page) => accountService.getFeedback(page)],
  ['ws.wsHandler.getSelfChesses', (page) => loadRecordListPage('own', page)],
  ['ws.wsHandler.getSelfChesses', (page) => memberService.getSelfChesses(7, page)],
  ['ws.wsHandler.searchChess', (page) => libraryService.searchChess({ page })],
  ['ws.wsHandler.getPlayers', (page) => libraryService.getPlayers(page, { cat: '', keyword: '' })],
  ['ws.wsHandler.getPlayerVs', (page) => libraryService.getOpponents('7', page, 'games')],
  ['ws.wsHandler.getEventList', (page) => eventRankService.getEventList(page)],
  ['ws.wsHandler.getEventList', (page) => eventRankService.getHotEvents('getList', { page })],
  ['ws.wsHandler.getEventList', (page) => eventRankService.getEventChessList(7, page)],
  ['ws.wsHandler.getEventList', (page) => eventRankService.getEventPlayerList(7, page)],
  ['game.gameHandler.getPaihangList', (page) => eventRankService.getPaihangList(1, page)],
  ['game.gameHandler.getChatList', (page) => messageService.getChatList(page)],
  ['game.gameHandler.getSystemNoticeList', (page) => messageService.getSystemNoticeList('system', page)],
  ['game.gameHandler.getPrizeList', (page) => messageService.getInteractionList('prize', page)],
  ['game.gameHandler.getCommentList', (page) => messageService.getInteractionList('comment', page)],
  ['game.gameHandler.getCollectList', (page) => messageService.getInteractionList('collect', page)],
  ['game.gameHandler.getMemberAllInfo', (page) => memberService.getProfileLessons(7, page)],
  ['game.gameHandler.getFollowsFans', (page) => memberService.getFollowsFans('fans', 7, page)],
  ['game.gameHandler.blackList', (page) => memberService.getBlackList(undefined, page)],
  ['game.gameHandler.getFriendList', (page) => memberService.getFriendList(page)],
  ['game.gameHandler.getFriendList', (page) => memberService.searchMembers('7', page)],
  ['game.gameHandler.getAssociations', (page) => clubService.getClubs('my', page)],
  ['game.gameHandler.getAssociations', all(() => clubService.getClubsOf('北京市'))],
  ['game.gameHandler.getAssociation', (page) => clubService.getTables('7', page)],
  ['game.gameHandler.getAssociation', (page) => clubService.getMembers('7', page, '')],
  ['tree.treeHandler.getAssociationKjCategories', all(() => clubService.getLayoutCategories(0))],
  ['tree.treeHandler.getAIplayerList', (page) => libraryService.getAiPlayers(page)],
  ['tree.treeHandler.getChessesByFen', (page) => treeService.getChessesByFen({ type: 'players', infoUid: 0, role: 'r', fen: '', page })],
  ['tree.treeHandler.getUserKjCategories', tutor.categories('0', 'r')],
  ['tree.treeHandler.getChessesByCid', tutor.games('7', 'r')],
  ['tree.treeHandler.getLessonsByCid', tutor.lessons('7', 'r')],
  ['tree.treeHandler.getUserStatistics', tutor.mistakes('m')],
  ['search/getLesson', (page) => lessonApi.searchLessons({ page })],
  ['lesson/getCatalogList', all(() => lessonApi.fetchLessonCatalog(7))],
  ['mylesson/newLesson', (page) => lessonApi.fetchMyNewLessons({ page })],
  ['mylesson/relateLesson', (page) => lessonApi.fetchRelatedLessons(page)],
  ['history/getHistory', (page) => lessonApi.fetchWatchedDays(page)],
  ['teacherlist/getTeachers', (page) => teacherApi.fetchTeacherPage(page)],
  ['teacher/getLessonList', (page) => teacherApi.fetchTeacherLessons(7, page)],
  ['lesson/getEvaluateList', (page) => evaluationApi.fetchLessonEvaluations('7', page)],
  ['teacher/getEvaluateList', (page) => evaluationApi.fetchTeacherEvaluations('7', page)],
  ['vip/evaluateList', (page) => evaluationApi.fetchTargetEvaluations('vip', '7', page)],
  ['player/evaluateList', (page) => evaluationApi.fetchTargetEvaluations('player', '7', page)],
  ['comment/getCommentList', (page) => commentApi.fetchCommentList({ lessonid: 7, page })],
  ['comment/getReplyList', (page) => commentApi.fetchCommentReplies('7', page)],
  ['tieba/tieba_list', (page) => forumApi.fetchPostPage({ page })],
  ['tieba/comment_list', (page) => forumApi.fetchPostComments({ post_id: 7, page })],
  ['tieba/reply_list', (page) => forumApi.talk.fetchCommentReplies('7', page)],
  ['commission/commissionlog', (page) => walletApi.fetchFlows('commissionlog', page)],
  ['commission/cashlog', (page) => walletApi.fetchFlows('cashlog', page)],
  ['mycoin/getList', (page) => walletApi.fetchFlows('balance', page)],
  ['mycoin/getList', (page) => walletApi.fetchFlows('score', page)],
  ['copper/flowList', (page) => walletApi.fetchFlows('copper', page)],
  ['team/getList', (page) => walletApi.fetchFriends(1, page)],
  ['coupon/getCoupons', (page) => walletApi.fetchCoupons('able', page)],
  ['getcoupon/getCoupons', (page) => walletApi.fetchCouponOffers(page)],
  ['income/getOrders', (page) => deskApi.fetchTeacherIncomeList('teacher_orders', page)],
  ['income/getVip', (page) => deskApi.fetchTeacherIncomeList('teacher_vip', page)],
  ['income/getCash', (page) => deskApi.fetchTeacherIncomeList('teacher_cash', page)],
  ['income/other', (page) => deskApi.fetchTeacherIncomeList('teacher_other', page)],
  ['income/getLessoncashlog', (page) => deskApi.fetchTeacherIncomeList('teacher_cashlog', page)],
  ['teachercenter/getTestList', (page) => deskApi.fetchTeacherTestPage('', page)],
  ['qiandao/getPaihangList', (page) => rewardApi.fetchSignInRankPage('today', page)],
  ['qiandao/getRewardList', (page) => rewardApi.fetchSignInRewardPage(page)],
  ['chess/ai_rank_data', (page) => computerApi.loadAiRankList(1, page, 1)],
]

/** These have their rows in a field beside others. */
const nested = ['vip/evaluateList', 'player/evaluateList', 'chess/ai_rank_data']
/**
 * One shape serves all lists, so ids under several names stand side by side. A page repeats this
 * same row, hence the cases check only that some rows arrived, not how many.
 */
const row = { id: 7, uid: 7, chessid: 7, lessonid: 7, oppid: 7, total: 1, fen: 'a' }
/**
 * The cast widens `data`, so that `answer`, which takes its type from here, can hold an empty list
 * as well as null.
 */
const refusal = { errno: 50000, message: '服务繁忙，请稍后重试', data: null as unknown }

let listed = ''
/**
 * The body of the latest request for the listed name; the expected end number is looked up with
 * it.
 */
let asked: object = {}
/** null: a full page. */
let answer: typeof refusal | null = null

/**
 * Calls under another name are refused, so rows can come only from the call that the case names.
 */
async function reply(name: string, body: unknown = {}) {
  if (name !== listed) return refusal
  asked = record(body)
  // With a `psize` of 12 there are 12 rows. Without one, Number(undefined) is NaN and a single row
  // is sent.
  const { data, ...rest } = answer ?? { errno: 0, message: '', data: Array.from({ length: Number(record(body).psize) || 1 }, () => row) }
  // Null stays null even for a nested list, while an empty array is truthy and becomes { list: []
  // }. The two have to stay apart, as only the empty list may end anything.
  return { ...rest, data: data && nested.includes(name) ? { list: data } : data }
}
/**
 * Joins the two parts into the names of the table. `never` lets the one function pass for both
 * generic API methods.
 */
const call = (controller: string, op: string, body?: object) => reply(`${controller}/${op}`, body) as never
vi.spyOn(app.api, 'callApi').mockImplementation(call)
vi.spyOn(app.api, 'callApiAsUser').mockImplementation(call)
vi.spyOn(app.socketClient, 'send').mockImplementation(reply)
// Resolves at once, so that a socket call goes straight to the stubbed `send` without a real
// connection.
vi.spyOn(app.connectionManager, 'ensureConnected').mockResolvedValue()

it.each(lists)('%s ends as it should, and with no refusal', async (name, load) => {
  // Loaders get a list around them here; the tutor's entries are lists already.
  const list = typeof load === 'function' ? usePagedList(load) : load
  listed = name
  answer = refusal
  await list.load()
  // The very first load is the hardest case: with no rows yet, a refusal could pass for an empty
  // list that has ended.
  expect(list).toMatchObject({ list: [], finished: false, error: refusal.message })
  answer = null
  // The refusal left the list unfinished, so a retry asks again, now gets rows and must clear the
  // error.
  await list.retryList()
  expect(list.error).toBe('')
  // A copy, as the list's own array may change during the loads below.
  const rows = [...list.list]
  expect(rows).not.toEqual([])
  // Lists that come whole are over now and have no next page to be refused.
  if (list.finished) return

  const end = listEnd(name, asked)
  // Surely a different number from the list's own: an end of 1 gives 2003, any other end gives 1.
  const another = end === 1 ? 2003 : 1
  // Three answers that look like an end but aren't: a plain refusal, another list's number with no
  // rows, and the right number without a list. After each one the rows must stay, the list must
  // remain open, and an error must show. The last two have no message, so a text of the app's own
  // is expected for them.
  for (const wrong of [refusal, { errno: another, message: '', data: [] }, { errno: end, message: '', data: null }]) {
    answer = wrong
    await list.retryList()
    expect(list).toMatchObject({ list: rows, finished: false, error: wrong.message || expect.stringContaining('加载失败') })
  }
  // Only the right number together with an empty list ends it, keeping the rows and showing no
  // error.
  answer = { errno: end, message: '', data: [] }
  await list.retryList()
  expect(list).toMatchObject({ list: rows, finished: true, error: '' })
})

// Guards the table itself: a name added to `listEnds` without a case above turns up in this array
// and fails the test.
it('has a case for each list that ends with a number of its own', () => {
  const tried = lists.map(([name]) => name)
  expect(Object.keys(listEnds).filter((name) => !tried.includes(name))).toEqual([])
})
