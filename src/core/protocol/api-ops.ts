import type { TextName } from './texts'
import type { CancelStatus, GuestBound, GuestProbe, LoginReply, OauthWeb, ScanAnswer, VerifiedMobile } from './accounts'
import type {
  CommentPlace, CommentQuery, CommentRow, EvaluationRow, Evaluations, LessonEvaluationRow, NewComment, NewEvaluation,
} from './comments'
import type { CheckedType } from './chat'
import type { RobotThresholds } from './engine'
import type {
  ForumItem, ForumTag, NewPost, NewPostComment, NewPostReply, PostCommentRow, PostCommentsQuery, PostReplyRow, PostRow, PostsQuery,
} from './forum'
import type { ChessInitData } from './game-rules'
import type {
  ChapterRow, InterestGroup, LearnTabData, LessonChoices, LessonInit, LessonQuery, LessonRow, MyLessonRow, MyLessonsInit, MySeriesRow, SectionContent,
  SeriesRow, TeacherInit, TeacherRow, TeacherSeriesRow, WatchedDay,
} from './lessons'
import type { LoginProof, LoginRequest, MobileProof } from './login'
import type { Op, OpTable } from './op'
import type { PageQuery } from './page-query'
import type { EndingProgressRow, RobotLayout } from './practice'
import type { LevelRankRow, LevelRanks, LevelRecord, RankScope } from './ranks'
import type { SignInInfo, SignInRank, SignInRankRow, SignInRewardRow, SignInTotals, StudyTimeInfo } from './rewards'
import type {
  AiMembershipOffer, BalanceOffer, CourseLevels, LessonPurchase, NewLessonOrder, NewTopup, OrderCall, PlanPurchase, SeriesPurchase, StoreReceipt, SupportContact,
} from './shop'
import type { AppData, WsServers } from './start'
import type {
  FeeIncomeRow, LessonIncomeRow, NewTeacherTest, TeacherApplication, TeacherApplyInit, TeacherCash, TeacherCashRow, TeacherCenterInit, TeacherTestInit,
  TeacherTestRow, TestSectionChoice,
} from './teaching'
import type {
  AlipayAccount, Attempted, CashSetting, CashWay, CommissionSummary, CopperInfo, CopperTask, CouponOffer, CouponRow, FlowRow, SelfSummary, TeamRow,
  TeamSummary,
} from './wallet'

/** The business operations by controller; '' is the controller's call without an operation. */
export const apiNames = {
  applyteacher: ['init', 'postTeacher'],
  balance: ['init', 'addOrder'],
  chess: [
    'ai_win_rate', 'ai_rank_self', 'ai_rank_data', 'ai_rank_set', 'rebot_set', 'iscjk', 'gongyy_chess_dele', 'chess_like_count',
    'chess_like_get', 'chess_like_click', 'endgame_progress', 'endgame_pass', 'ending_catalog_progress', 'ending_catalog_pass',
  ],
  chooselesson: ['init', 'choose'],
  comment: ['getCommentList', 'getComment', 'getReplyList', 'postComment', 'postPrize', 'deleteComment', 'countComment'],
  commission: ['init', 'getCashSetting', 'cash', 'commissionlog', 'cashlog'],
  common: ['order_teacher', 'payed_init', 'getWsServer', 'getShenhe', 'initChessData', 'getText'],
  confirm: ['init', 'addOrder'],
  copper: ['init', 'taskList', 'taskClaim', 'exchange', 'flowList'],
  coupon: ['init', 'getCoupons'],
  data: ['init'],
  evaluate: ['init', 'submit', 'reply', 'delete'],
  getcoupon: ['init', 'getCoupons', 'exchange', 'regGive'],
  history: ['getHistory'],
  income: ['getOrders', 'getVip', 'getCash', 'other', 'getLessoncashlog'],
  index: ['init', 'getBiaoqianLesson', 'more_lesson'],
  lesson: ['init', 'getCatalogList', 'getSection', 'isBuy', 'getEvaluateList'],
  lessoncash: ['display', 'cash', 'other'],
  login: ['', 'logout', 'oauthWeb', 'getUserinfo', 'appScanSign', 'appauth', 'mpAppid', 'guestProbe', 'guestBind'],
  message: ['chat_check', 'chat_delete'],
  mycoin: ['getList'],
  mylesson: ['robotLayout', 'init', 'newLesson', 'relateLesson', 'member'],
  pay: ['credit2', 'wx_app', 'ali_app', 'wx_query', 'ali_query', 'iap'],
  player: ['evaluateInit', 'evaluateList', 'evaluateSubmit'],
  qiandao: ['qdinfo', 'qiandao', 'getPaihangList', 'getRewardList', 'jlinfo'],
  record: ['record', 'realPlay'],
  search: ['init', 'getLesson'],
  self: [
    'upload', 'name_auth', 'name_auth_dele', 'cancel_status', 'cancel_apply', 'cancel_revoke', 'get_engine_name', 'init',
    'ali_get',
  ],
  sendcode: [''],
  series: ['detail', 'orderInit', 'addOrder'],
  studytime: ['init', 'exchange'],
  teacher: ['init', 'getLessonGroups', 'getLessonList', 'getEvaluateList'],
  teachercenter: ['init', 'getTestList', 'initTest', 'getSectionList', 'postTest', 'deleteTest'],
  teacherlist: ['getTeachers'],
  team: ['init', 'getList'],
  tieba: [
    'tab_list', 'tag_list', 'tieba_list', 'tieba_get', 'tieba_add', 'comment_list', 'comment_add', 'comment_get', 'reply_list',
    'reply_add', 'prize', 'dele',
  ],
  vip: ['evaluateInit', 'evaluateList', 'evaluateSubmit', 'init', 'qvx_init', 'buy_init', 'buyVip'],
  writemsg: ['verifyMobile', 'changeMobileAndLogin', 'modifyMobile'],
} as const

type Names = typeof apiNames
export type ApiName = { [C in keyof Names]: `${C}/${Names[C][number]}` }[keyof Names]

/** The service answers none of the others. */
interface TypedApi {
  'common/getWsServer': Op<{ isProduction?: number }, WsServers>
  'common/getShenhe': Op<{ marketType?: string; version?: string }, number>
  'common/initChessData': Op<object, ChessInitData>
  'common/getText': Op<{ type: TextName }, string>
  /** The bare id of an account: it has another number than the one that this login brings. */
  'login/': Op<LoginRequest, LoginReply | number>
  'login/logout': Op<object, null>
  'login/oauthWeb': Op<object, OauthWeb>
  'login/getUserinfo': Op<{ deviceId: string }, ScanAnswer>
  'login/guestBind': Op<LoginProof & { channel: string; uuid: string; legacy_uuid?: string }, GuestBound>
  'login/guestProbe': Op<{ uuid: string; legacy_uuid?: string }, GuestProbe>
  'sendcode/': Op<{ mobile: string }, null>
  'writemsg/verifyMobile': Op<MobileProof, LoginReply | VerifiedMobile>
  'writemsg/changeMobileAndLogin': Op<{ mobile: string; uid: string; mobileTicket: string }, LoginReply>
  'writemsg/modifyMobile': Op<MobileProof, null>
  /** A data URL; answers the picture's address. */
  'self/upload': Op<{ uploadFile: string }, string>
  'self/name_auth': Op<{ name: string; idcard: string }, null>
  'self/name_auth_dele': Op<object, null>
  'self/cancel_status': Op<object, CancelStatus>
  'self/cancel_apply': Op<{ confirm: 1 }, null>
  'self/cancel_revoke': Op<object, null>
  'chess/rebot_set': Op<object, RobotThresholds>
  'chess/ai_win_rate': Op<{ level_id: number }, LevelRecord>
  'chess/ai_rank_self': Op<{ level_id: number }, { paiming: LevelRanks }>
  'chess/ai_rank_data': Op<{ level_id: number; type: RankScope } & PageQuery, { list: LevelRankRow[] }>
  'chess/ai_rank_set': Op<{ level_id: number } & ({ gid: string } | { result: 1 | 2 | 3 }), null>
  /** 1 a text, 2 a picture as a data URL, 3 a nickname. The answer stands beside errno: `conclusionType` 2 refuses, `data[0].msg` says why. */
  'message/chat_check': Op<{ text: string; type: CheckedType }, { msg: string }[]>
  /** Hides the message from the one who asks. */
  'message/chat_delete': Op<{ messageid: number | string }, null>
  /** Takes games off the user's own list: a list of ids as JSON. */
  'chess/gongyy_chess_dele': Op<{ chessid: string }, null>
  /** These three answer in their message: the number, an object when the user likes the record, an object that says what came of it. */
  'chess/chess_like_count': Op<{ chessid: number | string }, null>
  'chess/chess_like_get': Op<{ chessid: number | string }, null>
  'chess/chess_like_click': Op<{ chessid: number | string }, null>
  'comment/getCommentList': Op<CommentQuery, CommentRow[]>
  'comment/getComment': Op<{ commentid: number | string }, CommentRow>
  'comment/getReplyList': Op<{ commentid: number | string } & PageQuery, CommentRow[]>
  'comment/postComment': Op<NewComment, null>
  /** Likes it, or takes that back; 1: it is liked now. */
  'comment/postPrize': Op<CommentPlace, { type: 0 | 1 }>
  'comment/deleteComment': Op<CommentPlace, null>
  /** Of a record: answers in its message. */
  'comment/countComment': Op<{ id: number | string }, null>
  'lesson/getEvaluateList': Op<{ id: number | string } & PageQuery, EvaluationRow[]>
  'teacher/getEvaluateList': Op<{ id: number | string } & PageQuery, LessonEvaluationRow[]>
  'vip/evaluateList': Op<{ level_id: number | string } & PageQuery, Evaluations>
  'player/evaluateList': Op<{ playerid: number | string } & PageQuery, Evaluations>
  /** These three refuse whoever may not rate it, and answer what it is. */
  'evaluate/init': Op<{ lessonid: number | string }, { bookname: string; images: string; price: number }>
  'vip/evaluateInit': Op<{ level_id: number | string }, { level_id: number; level_name: string; cover: string; price: number }>
  'player/evaluateInit': Op<{ playerid: number | string }, { playerid: number; playername: string; cover: string; level: string }>
  'evaluate/submit': Op<{ lessonid: number | string } & NewEvaluation, null>
  'vip/evaluateSubmit': Op<{ level_id: number | string } & NewEvaluation, null>
  'player/evaluateSubmit': Op<{ playerid: number | string } & NewEvaluation, null>
  /** The teacher's answer to an evaluation of his lesson, and its end. */
  'evaluate/reply': Op<{ lessonid: number | string; id: number | string; reply: string }, null>
  'evaluate/delete': Op<{ lessonid: number | string; id: number | string }, null>
  /** How many levels of the endgame challenge are passed; `series` gives some of them other names. */
  'chess/endgame_progress': Op<object, { passed: number; series?: { id: number; name: string; dynasty: string }[] }>
  /** The number of the level in the whole challenge; answers the count that the service has then. */
  'chess/endgame_pass': Op<{ num: number }, { passed: number }>
  'chess/ending_catalog_progress': Op<object, { items: EndingProgressRow[] }>
  /** A won classic ending. With an `id` it counts once, however often it comes. */
  'chess/ending_catalog_pass': Op<{ id?: string; item: string; moves: number; fen_index: number }, Pick<EndingProgressRow, 'wins' | 'best_moves'>>
  /** 1 when the endings that the service knows by heart include the position. */
  'chess/iscjk': Op<{ fen: string }, 0 | 1>
  'self/get_engine_name': Op<{ engine: number }, string>
  'copper/init': Op<object, CopperInfo>
  'copper/taskList': Op<object, { tasks: CopperTask[] }>
  'copper/taskClaim': Op<{ key: string }, null>
  /** `tier` counts the amounts of `exchange_tiers` from 0. */
  'copper/exchange': Op<{ tier: number } & Attempted, null>
  'copper/flowList': Op<PageQuery, FlowRow[]>
  /** "credit1" are the points, "credit2" is the balance. */
  'mycoin/getList': Op<{ credittype: 'credit1' | 'credit2' } & PageQuery, FlowRow[]>
  'commission/init': Op<object, CommissionSummary>
  'commission/getCashSetting': Op<object, CashSetting>
  'commission/cash': Op<{ cash_way: CashWay; cash_num: number; pay_account: string } & Attempted, null>
  'commission/commissionlog': Op<PageQuery, FlowRow[]>
  'commission/cashlog': Op<PageQuery, FlowRow[]>
  'team/init': Op<object, TeamSummary>
  'team/getList': Op<{ level: `level${1 | 2 | 3}` } & PageQuery, TeamRow[]>
  'coupon/init': Op<object, { total: number; disable_total: number }>
  'coupon/getCoupons': Op<{ type: 'able' | 'disable' } & PageQuery, CouponRow[]>
  'getcoupon/init': Op<object, { rule: string }>
  'getcoupon/getCoupons': Op<PageQuery, CouponOffer[]>
  'getcoupon/exchange': Op<{ id: string } & Attempted, null>
  'self/ali_get': Op<object, AlipayAccount | null>
  'mylesson/robotLayout': Op<object, RobotLayout>
  'self/init': Op<object, SelfSummary>
  'data/init': Op<object, AppData>
  'vip/qvx_init': Op<object, AiMembershipOffer>
  'vip/init': Op<{ lesson_id?: string }, CourseLevels>
  'vip/buy_init': Op<{ spec_id: string }, PlanPurchase>
  /** With another price than the one that the user has seen nothing is ordered. */
  'vip/buyVip': Op<{ spec_id: string; source?: string; expected_price: number }, { orderid: string }>
  'confirm/init': Op<{ id: number | string; giftUid?: number | string }, LessonPurchase>
  /** What costs nothing is the user's own at once, and "owned already" says so. */
  'confirm/addOrder': Op<NewLessonOrder, { orderid: string }>
  'series/orderInit': Op<{ id: number | string }, SeriesPurchase>
  'series/addOrder': Op<{ id: number | string; method: string; source?: string; expected_price: number }, { orderid: string }>
  /** The coupon of new accounts; the answer's message says what came of it. */
  'getcoupon/regGive': Op<object, null>
  'balance/init': Op<object, BalanceOffer>
  'balance/addOrder': Op<NewTopup, { orderid: string }>
  /** From the balance. An order that is paid already is a success. */
  'pay/credit2': Op<OrderCall, null>
  /** What the phone's payment needs, or, for another phone, a code to scan. */
  'pay/wx_app': Op<OrderCall & { isScan: 0 | 1 }, string | { qrcode: string }>
  'pay/ali_app': Op<OrderCall & { isScan: 0 | 1 }, string | { qrcode: string }>
  /** A success once it is paid. */
  'pay/wx_query': Op<OrderCall, null>
  'pay/ali_query': Op<OrderCall, null>
  'pay/iap': Op<StoreReceipt, null>
  'tieba/tab_list': Op<object, ForumTag[]>
  'tieba/tag_list': Op<object, ForumTag[]>
  'tieba/tieba_list': Op<PostsQuery, PostRow[]>
  'tieba/tieba_get': Op<{ id: number | string }, PostRow>
  'tieba/tieba_add': Op<NewPost, null>
  'tieba/comment_list': Op<PostCommentsQuery, PostCommentRow[]>
  'tieba/comment_get': Op<{ id: number | string }, PostCommentRow>
  'tieba/comment_add': Op<NewPostComment, PostCommentRow>
  'tieba/reply_list': Op<{ comment_id: number | string } & PageQuery, PostReplyRow[]>
  'tieba/reply_add': Op<NewPostReply, PostReplyRow>
  /** `like` is the state that the user wants; answers the one that holds. */
  'tieba/prize': Op<{ type: ForumItem; id: number | string; like?: 0 | 1 }, boolean>
  'tieba/dele': Op<{ type: ForumItem; id: number | string }, null>
  'common/payed_init': Op<object, { kefu?: SupportContact }>
  'index/init': Op<object, LearnTabData>
  /** Answers the page to ask for next. */
  'index/getBiaoqianLesson': Op<{ type: string } & PageQuery, { list: LessonRow[]; page: number }>
  'index/more_lesson': Op<{ recid: number | string }, LessonRow[]>
  'search/init': Op<object, LessonChoices>
  'search/getLesson': Op<LessonQuery, LessonRow[]>
  'chooselesson/init': Op<object, { category: InterestGroup[]; num1: number; num2: number }>
  /** Ids joined by ",". */
  'chooselesson/choose': Op<{ cat: string; teac: string; diff: string }, null>
  'lesson/init': Op<{ id: number | string }, LessonInit>
  'lesson/getCatalogList': Op<{ id: number | string; isAll?: 1 } & PageQuery, ChapterRow[]>
  'lesson/getSection': Op<{ id: number | string; sectionid: number | string; scene?: 'download' }, SectionContent>
  'lesson/isBuy': Op<{ id: number | string }, { isBuy: number }>
  'record/record': Op<{ lessonid: number | string; sectionid: number | string; currentTime: number }, null>
  'record/realPlay': Op<{ realPlayTime: number }, null>
  'history/getHistory': Op<PageQuery, WatchedDay[]>
  'series/detail': Op<{ id: number | string }, SeriesRow>
  'mylesson/init': Op<object, MyLessonsInit>
  'mylesson/newLesson': Op<{ withSeries?: 1; teacher?: number | string; sort?: string } & PageQuery, (MyLessonRow | MySeriesRow)[]>
  'mylesson/relateLesson': Op<PageQuery, MyLessonRow[]>
  'mylesson/member': Op<{ giftUid: number | string }, { uid: number; nickname: string; avatar: string }[]>
  'common/order_teacher': Op<object, { teacher_name: string; teacherid: number; count: number }[]>
  'teacherlist/getTeachers': Op<PageQuery, TeacherRow[]>
  'teacher/init': Op<{ id: number | string }, TeacherInit>
  'teacher/getLessonGroups': Op<{ id: number | string }, { series: TeacherSeriesRow[]; others: LessonRow[] }>
  'teacher/getLessonList': Op<{ id: number | string } & PageQuery, LessonRow[]>
  'qiandao/qdinfo': Op<object, SignInInfo>
  'qiandao/qiandao': Op<object, null>
  'qiandao/getPaihangList': Op<{ type: SignInRank } & Required<PageQuery>, SignInRankRow[]>
  'qiandao/getRewardList': Op<PageQuery, SignInRewardRow[]>
  'qiandao/jlinfo': Op<object, SignInTotals>
  'studytime/init': Op<object, StudyTimeInfo>
  'studytime/exchange': Op<object, null>
  'applyteacher/init': Op<object, TeacherApplyInit>
  'applyteacher/postTeacher': Op<TeacherApplication, null>
  'teachercenter/init': Op<object, TeacherCenterInit>
  'teachercenter/getTestList': Op<{ keyword: string } & PageQuery, TeacherTestRow[]>
  'teachercenter/initTest': Op<{ id?: number }, TeacherTestInit>
  'teachercenter/getSectionList': Op<{ lid: number }, TestSectionChoice[]>
  'teachercenter/postTest': Op<NewTeacherTest, null>
  'teachercenter/deleteTest': Op<{ id: number }, null>
  'income/getOrders': Op<PageQuery, LessonIncomeRow[]>
  'income/getVip': Op<PageQuery, LessonIncomeRow[]>
  'income/getCash': Op<PageQuery, FeeIncomeRow[]>
  'income/other': Op<PageQuery, FeeIncomeRow[]>
  'income/getLessoncashlog': Op<PageQuery, TeacherCashRow[]>
  /** Withdraw what courses, lesson fees and other platforms have brought. */
  'lessoncash/display': Op<TeacherCash, null>
  'lessoncash/cash': Op<TeacherCash, null>
  'lessoncash/other': Op<TeacherCash, null>
}

export type ApiOps = OpTable<ApiName, TypedApi>
