/*
 * Types the traffic of the socket in both directions: what a request sends and gets back under its
 * route, and what a push brings under its event name. The names come from the constants in
 * './routes', once as types for the compiler and once as lists that exist at run time.
 * `TypedRoutes` pairs a route with its request and reply, `SocketOps` joins that table with the
 * full union of routes, and `Pushes` does the same job for events that nobody asked for. Apart
 * from `names` the imports are types, which leave nothing behind at run time.
 */
import type { LoginReply } from './accounts'
import type {
  ChatListRow, ChatPart, ChatRow, GroupChatRow, GroupType, InteractionRow, NoticeChannel, NoticeTab, SendChat, SendGroupChat,
  ShareInfo, SystemNotice,
} from './chat'
import type {
  ClubCard, ClubChange, ClubMemberRow, ClubOpening, ClubProvince, ClubQuery, ClubRow, ClubsQuery, ClubTableRow, ClubTexts,
} from './clubs'
import type {
  CollectedPosition, CollectFolder, CollectQuota, CollectsChange, CollectsQuery, FolderRequest, PositionTag, TagRequest,
} from './collections'
import type {
  AiLevels, AnalysisPush, AnalysisRequest, BestMovePush, BestMoveReply, BestMoveRequest, RefereeEnd, RefereeEnded, RefereeGame, RefereeStart,
} from './engine'
import type { Descriptions } from './game-rules'
import type { CollectedLesson, GameLessons, LessonRow, PositionLessonRow, SectionRow, TeacherRow } from './lessons'
import type {
  AiPlayer, EventNode, EventRow, EventsQuery, EventTotals, GameSearch, LibraryGame, LibraryPlayer, Opponent, OpponentsQuery, PlayerClass,
} from './library'
import type { LoginRequest } from './login'
import type { FollowCounts, FollowsQuery, FollowState, Member, MemberCard } from './members'
import type { Op, OpTable } from './op'
import type { PageQuery } from './page-query'
import type { RankList, RankingQuery, RankRow, ScoreRecord, SelfRanks } from './ranks'
import type { OpenedRecord, RecordRow, RecordTags, SaveChessBody, SavedRecord } from './records'
import type { FeedbackPicture, FeedbackRecord, ReportCategory, ReportRecord } from './reports'
import type {
  CheckPush, CreateRoom, GameEndPush, GameStartPush, InvitePush, JoinRoom, LevelProgress, Matched, MatchedPush, MatchRequest, MovePush,
  PlayPayload, PresencePush, RoomChatLine, RoomMove, RoomUpdatePush, ScorePush, TableRow, UntoldEnding, UpdateRoom, VisitorPush, VotePush, VoteType,
} from './room'
import * as names from './routes'
import type { SettingName } from './settings'
import type { SharePayload } from './share-card'
import type { CommonData } from './start'
import type { RuleName } from './texts'
import type {
  GuideProgress, GuideStatistics, LessonTreeQuery, MistakePosition, OpeningCategory, Role, StatisticsQuery, TreeGame, TreeMove, TreeQuery,
} from './trees'

/**
 * Goes through the exports of './routes', keeps the type of a constant whose export name begins
 * with `Prefix`, and turns the others into never. Indexing with the same keys then makes a union,
 * in which never disappears: with the prefix 'route', an export `routeA` of the type
 * 'x.yHandler.z' adds that text, and one called `pushB` adds nothing. The constants must keep
 * their literal types; a single one widened to string would widen the whole union, and misspelt
 * names would compile.
 */
type Named<Prefix extends string> = { [K in keyof typeof names]: K extends `${Prefix}${string}` ? (typeof names)[K] : never }[keyof typeof names]

/**
 * Chosen by the name of the export, whereas the list `routes` below goes by the text of its value.
 * A new route needs both: an export that begins with 'route' and a value that contains 'Handler.'.
 */
export type Route = Named<'route'>
export type PushName = Named<'push'>

/**
 * The check for a string comes first because `includes` would fail on other exports. The compiler
 * takes the predicate `name is Route` at its word, so the type and the list agree only as long as
 * the naming in './routes' is kept. Two exports with the same value would appear twice.
 */
export const routes = Object.values(names).filter((name): name is Route => typeof name === 'string' && name.includes('Handler.'))
/**
 * Looks for 'on' and not for 'onMsg_', because `onKick` is a push as well. Another exported string
 * that begins with 'on' would be counted as a push, too.
 */
export const pushNames = Object.values(names).filter((name): name is PushName => typeof name === 'string' && name.startsWith('on'))

/** Added to every request by the app; the service reads none of them to tell who asks. */
export interface BaseFields {
  /**
   * Text here, but a number in the request of `connector.entryHandler.enter`. An intersection of
   * the two types would leave this field as never.
   */
  uniacid: string
  platform: string
  timestamp: number
  isProduction: number
  /**
   * May be missing, so whoever reads it has to handle undefined.
   */
  uid?: number
}

/** The service answers none of the others. */
interface TypedRoutes {
  'connector.entryHandler.enter': Op<{ uid: number; originuid: string; cver: number; uniacid?: number }, null>
  'connector.entryHandler.login': Op<LoginRequest, LoginReply | number>
  'game.gameHandler.initialize': Op<{ uid: number; originuid: string }, null>
  'game.gameHandler.black': Op<{ blackUid: number | string }, { result: 0 | 1 }>
  'game.gameHandler.blackList': Op<{ infoUid?: number | string } & PageQuery, Member[]>
  /** A person's latest games; with `op` the records that the user has made, with `type` his games at the AI levels. */
  'ws.wsHandler.getSelfChesses': Op<
    { title?: string } & PageQuery & ({ infoUid: number | string } | { op: 'publish' } | { type: 2 }), RecordRow[]
  >
  'game.gameHandler.getPaihangList': Op<RankingQuery, RankRow[]>
  /** 1 rated games, 2 games against the computer, 3 wins in a row there. */
  'ws.wsHandler.geSelfRank': Op<{ type: RankList }, SelfRanks>
  'ws.wsHandler.getScoreRecord': Op<{ type: number | string } & PageQuery, ScoreRecord[]>
  'ws.wsHandler.getCommonData': Op<object, CommonData>
  'ws.wsHandler.updateSetting': Op<{ type: SettingName | 'gender'; value: number } | { type: 'nickname'; value: string }, null>
  'ws.wsHandler.updateLocation': Op<{ nationality: string; resideprovince: string; residecity: string }, null>
  'ws.wsHandler.feedback': Op<{ category: string; content: string; images: FeedbackPicture[]; contact: string; attempt?: string }, null>
  'ws.wsHandler.getFeedback': Op<PageQuery, FeedbackRecord[]>
  'ws.wsHandler.getReports': Op<{ type: number } & PageQuery, ReportRecord[]>
  'ws.wsHandler.getDescription': Op<{ type: RuleName[] }, Descriptions>
  'ws.wsHandler.getManMachine': Op<object, AiLevels>
  'ws.wsHandler.saveChess': Op<SaveChessBody, SavedRecord>
  'ws.wsHandler.editChess': Op<RecordTags & { chessid: string | number }, null>
  'ws.wsHandler.deleteChess': Op<{ chessid: number | string | (number | string)[] }, null>
  'ws.wsHandler.getChess': Op<{ chessid: number | string }, OpenedRecord>
  'ws.wsHandler.getAnalyse': Op<{ chessid: number | string }, OpenedRecord>
  'ws.wsHandler.getCollects': Op<CollectsQuery, RecordRow[] | CollectedPosition[] | CollectedLesson[] | TeacherRow[]>
  /** What is followed answers whether it is now. */
  'ws.wsHandler.updateCollect': Op<CollectsChange, { result: 0 | 1 } | null>
  'ws.wsHandler.dealCat': Op<FolderRequest, CollectFolder[] | CollectQuota | null>
  'ws.wsHandler.dealFenTag': Op<TagRequest, PositionTag[] | null>
  /** What many look for. */
  'ws.wsHandler.searchInit': Op<object, { keywordlist: string[] }>
  'ws.wsHandler.searchChess': Op<GameSearch, LibraryGame[]>
  'ws.wsHandler.getPlayers': Op<{ cat?: PlayerClass | ''; keyword?: string } & PageQuery, LibraryPlayer[]>
  'ws.wsHandler.getPlayer': Op<{ id: number | string }, { player: LibraryPlayer; isFollow: 0 | 1 }>
  'ws.wsHandler.getPlayerVs': Op<OpponentsQuery, Opponent[]>
  'ws.wsHandler.getEventList': Op<EventsQuery, EventTotals | EventRow[] | EventNode[] | LibraryPlayer[] | LibraryGame[]>
  'tree.treeHandler.getUserTree': Op<TreeQuery & { fen: string; moves?: string[] }, TreeMove[]>
  'tree.treeHandler.getChessesByFen': Op<TreeQuery & { fen: string } & PageQuery, TreeGame[]>
  'tree.treeHandler.getUserKjCategories': Op<TreeQuery & { pid: number | string }, OpeningCategory[]>
  'tree.treeHandler.getChessesByCid': Op<TreeQuery & { cid: number | string } & PageQuery, TreeGame[]>
  'tree.treeHandler.getUserStatistics': Op<StatisticsQuery, GuideStatistics | MistakePosition[]>
  'tree.treeHandler.getProgress': Op<{ infoUid: number | string }, GuideProgress>
  'tree.treeHandler.getQpzj': Op<LessonTreeQuery, TreeMove[] | PositionLessonRow[] | Pick<SectionRow, 'id' | 'title'>[]>
  'tree.treeHandler.getLessonsByCid': Op<{ cid: number | string; role: Role | null }, PositionLessonRow[]>
  'tree.treeHandler.getAssociationKjCategories': Op<{ pid: number | string }, ClubOpening[]>
  'tree.treeHandler.getAIplayerList': Op<{ keyword?: string } & PageQuery, AiPlayer[]>
  /** Collects the record or gives it up. */
  'game.gameHandler.userCollect': Op<{ chessid: number | string }, { isCollect: 0 | 1 }>
  /** The same for the record that the game in the user's room will have. */
  'game.gameHandler.collect': Op<object, { isCollect: 0 | 1 }>
  'game.gameHandler.getGameEndInfo': Op<{ chessid: number | string }, GameLessons>
  'game.gameHandler.getMemberInfo': Op<{ uid: number | string }, MemberCard>
  'game.gameHandler.getMemberInfos': Op<{ uid: number | string }, Member & { mobile?: string }>
  'game.gameHandler.getMemberAllInfo': Op<{ infoUid: number | string; op: 'init' | 'getLessons' } & Partial<PageQuery>, MemberCard | LessonRow[]>
  'game.gameHandler.follow': Op<{ followUid: number | string; op?: 'delete' }, { status: FollowState }>
  'game.gameHandler.getFollowsFans': Op<FollowsQuery, FollowCounts | Member[]>
  'game.gameHandler.report': Op<{ reportUid: number | string; type: ReportCategory; content: string }, null>
  'game.gameHandler.getChatList': Op<PageQuery, ChatListRow[]>
  /** Newest first. */
  'game.gameHandler.getChatMessage': Op<ChatPart & { friendid: number | string }, ChatRow[]>
  'game.gameHandler.sendChatMessage': Op<SendChat, ChatRow>
  /** The message and those before it in its chat are read. */
  'game.gameHandler.updateMessageStatus': Op<{ messageid: number | string }, null>
  'game.gameHandler.joinGroup': Op<{ type: GroupType; creatorID: number | string }, null>
  'game.gameHandler.getChatGroupMessage': Op<ChatPart & { groupType: GroupType; groupid: number | string }, GroupChatRow[]>
  'game.gameHandler.sendGroupChatMessage': Op<SendGroupChat, GroupChatRow>
  'game.gameHandler.getNoticeNums': Op<object, NoticeTab[]>
  'game.gameHandler.getMessageNums': Op<object, { nums: number }>
  'game.gameHandler.dealNotice': Op<{ type: ChatListRow['type'] | NoticeTab['type']; friendid?: number | string }, null>
  'game.gameHandler.getSystemNoticeList': Op<{ type: NoticeChannel; platform?: string } & PageQuery, SystemNotice[]>
  'game.gameHandler.getPrizeList': Op<{ type?: string } & PageQuery, InteractionRow[]>
  'game.gameHandler.getCommentList': Op<{ type?: string } & PageQuery, InteractionRow[]>
  'game.gameHandler.getCollectList': Op<{ type?: string } & PageQuery, InteractionRow[]>
  'game.gameHandler.getShare': Op<SharePayload & { platform: string }, { shareInfo: ShareInfo }>
  'game.gameHandler.findRoom': Op<Pick<JoinRoom, 'roomID'>, null>
  'game.gameHandler.joinRoom': Op<JoinRoom, PlayPayload>
  'game.gameHandler.getUntoldEndings': Op<object, UntoldEnding[]>
  'game.gameHandler.confirmEnding': Op<{ roomID: number | string }, null>
  /** `here`: the page of the room asks, so the others may take him for present. */
  'game.gameHandler.getPlayData': Op<{ here?: 1 }, PlayPayload>
  'game.gameHandler.leaveRoom': Op<{ roomID: number | string }, null>
  'game.gameHandler.chessMove': Op<RoomMove, PlayPayload | null>
  'game.gameHandler.vote': Op<{ type: VoteType }, null>
  'game.gameHandler.voteApply': Op<{ type: VoteType; agree: boolean }, null>
  'game.gameHandler.userChat': Op<{ content: string; name: string }, null>
  'game.gameHandler.forbidden': Op<{ forbiddenUid: number }, { isForbidden: boolean }>
  'game.gameHandler.createHydzRoom': Op<CreateRoom, { roomID: number }>
  'game.gameHandler.updateRoom': Op<UpdateRoom, null>
  'game.gameHandler.kickRoomByManager': Op<{ numbers: number | string; tableIndex: number; kickUid: number | string }, null>
  'game.gameHandler.getAssociations': Op<ClubsQuery, ClubRow[]>
  'game.gameHandler.getAssociationProvinces': Op<object, ClubProvince[]>
  'game.gameHandler.getAssociation': Op<ClubQuery, ClubCard | ClubTableRow[] | ClubMemberRow[]>
  'game.gameHandler.createAssociation': Op<ClubTexts, { numbers: number }>
  'game.gameHandler.joinAssociation': Op<{ numbers: number | string }, null>
  'game.gameHandler.outAssociation': Op<{ numbers: number | string }, null>
  'game.gameHandler.updateAssociation': Op<ClubChange, null>
  'game.gameHandler.kickRoom': Op<{ kickUid: number | string }, null>
  'game.gameHandler.getTableList': Op<{ type?: 2 }, TableRow[]>
  'game.gameHandler.matchTable': Op<MatchRequest, Matched | null>
  'game.gameHandler.cancelGame': Op<object, null>
  'game.gameHandler.inGuanka': Op<{ num: number }, null>
  'game.gameHandler.invitePlay': Op<{ inviteUid: number }, null>
  'game.gameHandler.invitePlayApply': Op<{ inviteUid: number; agree: boolean }, null>
  'game.gameHandler.getFriendList': Op<{ op: 'get' | 'searchMember'; nickname?: string } & Required<PageQuery>, Member[]>
  'ws.wsHandler.getGuankaList': Op<object, LevelProgress>
  'ws.wsHandler.getCreditScoreSetting': Op<object, { isAiTest: '0' | '1' }>
  'analyse.analyseHandler.getBestMove': Op<BestMoveRequest, BestMoveReply>
  'analyse.analyseHandler.getScore': Op<{ board: string; movesIndex?: number }, { score: number }>
  'analyse.analyseHandler.getData': Op<AnalysisRequest, null>
  'analyse.analyseHandler.stopHighData': Op<object, null>
  'analyse.analyseHandler.mmStart': Op<RefereeStart, RefereeGame>
  'analyse.analyseHandler.mmEnd': Op<RefereeEnd, RefereeEnded>
}

/**
 * The keys of `TypedRoutes` are written by hand and have to match the text of a route exactly.
 * Where a reply is a union, the table doesn't tie its members to the request: `getMemberAllInfo`
 * takes the `op` 'init' or 'getLessons' and is typed as `MemberCard` or `LessonRow[]` for both, so
 * the caller has to narrow what he gets. A null reply carries no data to read.
 */
export type SocketOps = OpTable<Route, TypedRoutes>

/** What a push carries in its `data`. */
export interface Pushes {
  /**
   * Nothing but the name of the event tells what happened. A new push needs a constant in
   * './routes' to be listed in `pushNames`, and a line here for the type of its data.
   */
  onKick: null
  /**
   * Typed apart from `Matched`, the reply to `matchTable`. That reply can be null, so code that
   * waits for a table can't rely on it alone.
   */
  onMsg_matchTable: MatchedPush
  onMsg_gameStart: GameStartPush
  /**
   * Whoever sends `chessMove` gets a `PlayPayload` or null as the reply; a move that arrives as a
   * push has this other shape.
   */
  onMsg_chessMove: MovePush
  onMsg_check: CheckPush
  onMsg_gameEnd: GameEndPush
  onMsg_userChat: RoomChatLine
  /**
   * Both `vote` and `voteApply` answer null, so neither reply tells how a vote stands.
   */
  onMsg_voteApply: VotePush
  /**
   * Brings neither a move nor a position. A handler that needs the board has to get it elsewhere;
   * `getPlayData` answers with a `PlayPayload`.
   */
  onMsg_undoChess: null
  onMsg_updateRoom: RoomUpdatePush
  /** These three bring the sentence that is shown as their message. */
  onMsg_changeCreator: null
  onMsg_closeRoom: null
  onMsg_kickRoom: null
  /**
   * Has the same type as `onMsg_userInLine`, so the compiler won't notice if the handlers of the
   * two are swapped. The same goes for `onMsg_userEnter` and `onMsg_leaveRoom`.
   */
  onMsg_userOutLine: PresencePush
  onMsg_userInLine: PresencePush
  onMsg_userEnter: VisitorPush
  onMsg_leaveRoom: VisitorPush
  /**
   * The same type as the replies to `joinRoom` and `getPlayData`, so one function can take the
   * state of the room from all three.
   */
  onMsg_resetRoom: PlayPayload
  /**
   * The same row that `sendChatMessage` answers with and `getChatMessage` lists. That list is
   * newest first, so a row that arrives here belongs at its front.
   */
  onMsg_chatMessage: ChatRow
  onMsg_chatGroup: GroupChatRow
  /**
   * `invitePlay` answers null, which says nothing about acceptance; the decision is the `agree` of
   * `invitePlayApply`.
   */
  onMsg_invitePlay: InvitePush
  /**
   * Easily confused with `onMsg_analyseAnalyseData`, which carries an `AnalysisPush` instead of a
   * `ScorePush`.
   */
  onMsg_analyseData: ScorePush
  onMsg_bestMoveData: BestMovePush
  /**
   * `getData` answers null, so an analysis can't be read from its reply.
   */
  onMsg_analyseAnalyseData: AnalysisPush
}
