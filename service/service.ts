/*
 * Puts the program together: it makes one object of each capability around a shared core, passes
 * each the others it works with, and returns them all by name next to the core's own fields. The
 * order of the constants is the order of dependence, since a capability must exist before it is
 * handed on. What others here need is a constant; what nobody here needs is made directly in the
 * returned object. Because the same instance goes to everyone who asks for it, whatever state it
 * holds is shared between them.
 */
import { Accounts } from './accounts/accounts'
import { Cancellations } from './accounts/cancellations'
import { ProviderLogins } from './accounts/provider-logins'
import { Analyses } from './analysis/analyses'
import { OpeningBook } from './analysis/opening-book'
import { Appraisals } from './appraisals/appraisals'
import { GroupChats } from './chat/group-chats'
import { Messages } from './chat/messages'
import { Notices } from './chat/notices'
import { PrivateChats } from './chat/private-chats'
import { ClubTables } from './clubs/club-tables'
import { Clubs } from './clubs/clubs'
import { Comments } from './comments/comments'
import { subjects } from './comments/subjects'
import { Uploads } from './common/uploads'
import { Usage } from './common/usage'
import { Computer } from './computer/computer'
import { Referee } from './computer/referee'
import type { Core } from './core/core'
import { EndingTables } from './endings/ending-tables'
import { EnginePool } from './engine/engine-pool'
import { nativeProgram } from './engine/engine-program'
import { Evaluations } from './engine/evaluations'
import type { Engine } from './engine/search'
import { UciEngine } from './engine/uci-engine'
import { Posts } from './forum/posts'
import { Audience } from './lessons/audience'
import { InterestChoice } from './lessons/interests'
import { Learning } from './lessons/learning'
import { LessonPositions } from './lessons/lesson-positions'
import { LessonRecords } from './lessons/lesson-records'
import { LessonSearch } from './lessons/lesson-search'
import { LessonView } from './lessons/lesson-view'
import { Lessons } from './lessons/lessons'
import { MyLessonView } from './lessons/my-lesson-view'
import { Possessions } from './lessons/possessions'
import { AiPlayers } from './library/ai-players'
import { Events } from './library/events'
import { GameBase } from './library/game-base'
import { GameSearch } from './library/game-search'
import { Players } from './library/players'
import { Challenges } from './matching/challenges'
import { Pairing } from './matching/pairing'
import { Searches } from './matching/searches'
import { Tables } from './matching/tables'
import { Blacklist } from './members/blacklist'
import { Feedback } from './members/feedback'
import { Follows } from './members/follows'
import { Members } from './members/members'
import { Reports } from './members/reports'
import { PhotoReader } from './ocr/photo-reader'
import { BoardPhotos } from './ocr/photos'
import { Cashier } from './orders/cashier'
import { CourseLevels } from './orders/course-levels'
import { Orders } from './orders/orders'
import { Purchases } from './orders/purchases'
import { Providers } from './providers/providers'
import { Attempts } from './purse/attempts'
import { Purse } from './purse/purse'
import { LevelScores } from './ratings/level-scores'
import { Ratings } from './ratings/ratings'
import { Collections } from './records/collections'
import { Folders } from './records/folders'
import { RecordLikes } from './records/likes'
import { OwnRecords } from './records/own-records'
import { PlayedGames } from './records/played-games'
import { PositionTags } from './records/position-tags'
import { Records } from './records/records'
import { SignIns } from './rewards/sign-ins'
import { StudyRewards } from './rewards/study-rewards'
import { BotPlayer } from './rooms/bot-player'
import { Bots } from './rooms/bots'
import { FriendRooms } from './rooms/friend-rooms'
import { Games } from './rooms/games'
import { Heartbeat } from './rooms/heartbeat'
import { MissedEndings } from './rooms/missed-endings'
import { RoomChat } from './rooms/room-chat'
import { RoomView } from './rooms/room-view'
import { Rooms } from './rooms/rooms'
import { Settlement } from './rooms/settlement'
import { Situation } from './rooms/situation'
import { Stages } from './rooms/stages'
import { UntoldEndings } from './rooms/untold-endings'
import { Visits } from './rooms/visits'
import { Shares } from './share/shares'
import { CourseShop } from './shop/course-shop'
import { Applications } from './teachers/applications'
import { TeacherIncome } from './teachers/income'
import { OwnTasks } from './teachers/own-tasks'
import { TeacherView } from './teachers/teacher-view'
import { GameTrees } from './trees/game-trees'
import { GameReviews } from './tutor/game-reviews'
import { Judgements } from './tutor/judgements'
import { AdRewards } from './wallet/ad-rewards'
import { Commission } from './wallet/commission'
import { Copper } from './wallet/copper'
import { CopperTasks } from './wallet/copper-tasks'
import { Coupons } from './wallet/coupons'
import { Invitations } from './wallet/invitations'
import { PayoutDesk } from './wallet/payout-desk'
import { WelcomeCoupon } from './wallet/welcome-coupon'
import { Withdrawals } from './wallet/withdrawals'
import type { ApiHandlers, SocketHandlers } from './wire/registry'
import type { WebHandlers } from './wire/web'

/** The core and the capabilities, each under its name. */
export type Service = ReturnType<typeof buildService>

/**
 * Builds a new set on each call and keeps nothing at module level. When openEngine is given, it
 * takes the place of both the embedded engine and the one named in the settings, so a caller can
 * decide what does the calculating.
 */
export function buildService(core: Core, openEngine?: () => Engine) {
  const accounts = new Accounts(core)
  const blacklist = new Blacklist(core)
  const follows = new Follows(core)
  const orders = new Orders(core)
  const clubs = new Clubs(core, accounts)
  // The single purse behind coupons, purchases, ratings, copper, withdrawals, sign-ins and more. A
  // second instance for one of them would split whatever the purse keeps in memory.
  const purse = new Purse(core)
  const cashier = new Cashier(core)
  const coupons = new Coupons(core, purse)
  const purchases = new Purchases(core, { cashier, purse })
  const ratings = new Ratings(core, purse)
  // Shared by the records, the judgements, the game base, the opening book and the game search, so
  // it has to stand before the first of them.
  const gameTrees = new GameTrees(core)
  const records = new Records(core, { accounts, trees: gameTrees })
  const judgements = new Judgements(core, { accounts, records, trees: gameTrees })
  // Comes after the judgements and the records it takes, and before the settlement and the
  // analyses, which both take it.
  const gameReviews = new GameReviews(core, { judgements, records })
  const collections = new Collections(core, orders)
  // The start of the lesson group: the audience, possessions, learning and the views below are
  // given this one object, and most of them build on each other in the order shown.
  const lessons = new Lessons(core)
  const audience = new Audience(core, lessons)
  const possessions = new Possessions(core, { audience, lessons, orders })
  const lessonRecords = new LessonRecords(core, { lessons, possessions, records })
  const learning = new Learning(core, { audience, lessons })
  const interests = new InterestChoice(core, lessons)
  const appraisals = new Appraisals(core, accounts)
  const lessonPositions = new LessonPositions(core, lessons)
  // Gets no core, only other capabilities, and so comes after the eight it is given. The teacher
  // view takes it in turn.
  const lessonView = new LessonView({ appraisals, audience, clubs, learning, lessonPositions, lessonRecords, lessons, possessions })
  const { engine, engineWorkers } = core.settings
  // Opens the embedded engine, since no program is named. It is passed on as a function, so that a
  // pool can open engines as it needs them.
  const openEmbedded = (): Engine => new UciEngine()
  // Looks at the connections anew on each call, so it follows people who come and go. Of several
  // connections the first counts, and someone without one gets the empty string.
  const addressOf = (uid: number): string => core.connections.of(uid)[0]?.asker ?? ''
  // The pool for play and for the analyses' own searches. It runs on the embedded engine unless
  // the caller brought another, whatever program the settings name.
  const engines = new EnginePool(openEngine ?? openEmbedded, engineWorkers, { addressOf })
  // The levels are tuned to the embedded engine; what analyses may be faster.
  const analysts = engine && !openEngine ? new EnginePool(() => new UciEngine(nativeProgram(engine)), engineWorkers, { spare: openEmbedded, addressOf }) : engines
  const endings = new EndingTables(core)
  // Works with the analysts. They are a separate pool of the native program only when the settings
  // name one and no openEngine was given, with the embedded engine as the spare. Otherwise they
  // are the very same pool as engines, so evaluations and play then share its workers.
  const evaluations = new Evaluations(core, analysts)
  const providers = new Providers(core)
  // Reaches an engine only through the evaluations, so the referee judges with the analysts'
  // engine, while the computer that uses the referee plays with the other pool.
  const referee = new Referee(core, { records, evaluations })
  const copper = new Copper(core, { orders, purse })
  const copperTasks = new CopperTasks(core, copper)
  const invitations = new Invitations(core, accounts)
  // The payout desk is made on the spot and belongs to the withdrawals alone; it is not part of
  // the returned service.
  const withdrawals = new Withdrawals(core, { payoutDesk: new PayoutDesk(core), purse })
  const bots = new Bots(core, { accounts, ratings })
  // Needs the bots and ratings as well as the records, which is why it stands here and not beside
  // the records above.
  const gameBase = new GameBase(core, { accounts, bots, ratings, records, trees: gameTrees })
  // Handed to the analyses and not returned, so the rest of the program cannot reach it by name.
  const openingBook = new OpeningBook({ base: gameBase, evaluations, trees: gameTrees })
  // The one set of rooms that the view, the games, the visits, the pairing, the chat and the
  // heartbeat all work on. With a second instance they would no longer see the same rooms.
  const rooms = new Rooms(core)
  const stages = new Stages(core, accounts)
  const view = new RoomView(core, { accounts, orders, ratings, rooms })
  // Draws together the capabilities concerned when a game is settled, from records and ratings to
  // copper and stages. It therefore follows them all and precedes the games, which call on it.
  const settlement = new Settlement(core, { accounts, collections, copper, copperTasks, gameReviews, purse, ratings, records, stages })
  const untoldEndings = new UntoldEndings(core, accounts)
  // The room capabilities build on one another from here: visits take the games, friend rooms take
  // games and visits, and pairing takes both along with the bots. Moving one above what it takes
  // fails at start, because a constant cannot be read before its line has run.
  const games = new Games(core, { rooms, settlement, untoldEndings, view })
  const visits = new Visits(core, { games, rooms, view })
  const friendRooms = new FriendRooms({ games, rooms, visits })
  const pairing = new Pairing(core, { bots, games, rooms, view, visits })
  // Events and players both read from the same game base, and the shares further down take both.
  const events = new Events(core, gameBase)
  const players = new Players(core, gameBase)
  const courseLevels = new CourseLevels(core, orders)
  // Members get one question about the rooms instead of the whole object. The arrow function keeps
  // the call on rooms, where a bare rooms.placeOf would lose its this.
  const members = new Members(core, { accounts, blacklist, courseLevels, follows, orders, ratings, placeOf: (uid) => rooms.placeOf(uid) })
  // Shared by the posts, messages, applications, comments and cancellations, so that they deal
  // with the same set of uploads.
  const uploads = new Uploads(core)
  const posts = new Posts(core, uploads)
  // Asks the lesson records whether they open a record to this person, again through a function,
  // so the played games do not depend on the lessons as a whole.
  const playedGames = new PlayedGames(core, { accounts, members, records, isTaught: (record, uid) => lessonRecords.opens(record, uid) })
  const messages = new Messages(core, { playedGames, uploads })
  const notices = new Notices(core, { accounts, blacklist, follows })
  // A constant although no capability above uses it: the cancellations list it among their
  // keepers, so they need the same instance that is returned. The interests and withdrawals are
  // constants for the same reason.
  const signIns = new SignIns(core, { coupons, courseLevels, orders, purse })
  const applications = new Applications(core, { lessons, notices, uploads })
  // The core is spread first, so a capability with the name of a core field would replace that
  // field. The type Service is derived from this object: an entry added or renamed here changes
  // what the rest of the program sees, with no second list to keep in step.
  return {
    ...core,
    accounts,
    adRewards: new AdRewards(core, { copper, purse }),
    aiPlayers: new AiPlayers({ accounts, base: gameBase, bots, ratings, trees: gameTrees }),
    analysts,
    analyses: new Analyses(core, { engines, endings, evaluations, openingBook, orders, reviews: gameReviews }),
    applications,
    appraisals,
    attempts: new Attempts(core),
    blacklist,
    botPlayer: new BotPlayer(core, { bots, engines, evaluations, friendRooms, games, rooms }),
    boardPhotos: new BoardPhotos(core),
    bots,
    cashier,
    challenges: new Challenges(core, { accounts, blacklist, bots, follows, pairing, visits }),
    cancellations: new Cancellations(core, {
      accounts, uploads,
      keepers: [applications, audience, clubs, collections, interests, learning, orders, players, possessions, purse, records, signIns, untoldEndings, withdrawals],
    }),
    clubs,
    clubTables: new ClubTables(core, { accounts, clubs, friendRooms, rooms, visits }),
    computer: new Computer(core, { engines, orders, referee }),
    collections,
    comments: new Comments(core, { accounts, notices, subjects: subjects({ lessons, playedGames, posts }), uploads }),
    commission: new Commission({ accounts, invitations, purse }),
    copper,
    copperTasks,
    coupons,
    courseLevels,
    courseShop: new CourseShop(core, { accounts, blacklist, coupons, lessons, notices, possessions, purchases, purse }),
    endings,
    engines,
    evaluations,
    events,
    feedback: new Feedback(core),
    folders: new Folders(core),
    follows,
    friendRooms,
    gameBase,
    gameReviews,
    gameSearch: new GameSearch(core, { base: gameBase, records, trees: gameTrees }),
    gameTrees,
    games,
    groupChats: new GroupChats(core, { clubs, lessons, members, messages }),
    heartbeat: new Heartbeat(core, rooms),
    interests,
    invitations,
    judgements,
    learning,
    lessonPositions,
    lessonRecords,
    lessons,
    lessonSearch: new LessonSearch(lessons),
    lessonView,
    levelScores: new LevelScores(core),
    members,
    messages,
    myLessonView: new MyLessonView({ appraisals, learning, lessons, possessions }),
    missedEndings: new MissedEndings(core, rooms),
    notices,
    orders,
    ownRecords: new OwnRecords(core, { accounts, records }),
    ownTasks: new OwnTasks(lessons),
    pairing,
    photoReader: new PhotoReader(core.settings.photoTime),
    playedGames,
    players,
    posts,
    positionTags: new PositionTags(core),
    possessions,
    privateChats: new PrivateChats(core, { accounts, blacklist, follows, messages }),
    providerLogins: new ProviderLogins(core, { accounts, providers }),
    providers,
    purchases,
    purse,
    ratings,
    recordLikes: new RecordLikes(core),
    records,
    referee,
    reports: new Reports(core),
    roomChat: new RoomChat(core, { accounts, rooms }),
    rooms,
    searches: new Searches(core, { accounts, bots, pairing, ratings, rooms }),
    shares: new Shares({ accounts, clubs, events, lessons, playedGames, players, posts, ratings }),
    signIns,
    situation: new Situation(core, { evaluations, rooms }),
    stages,
    studyRewards: new StudyRewards(core, { learning, purse }),
    tables: new Tables(core, { rooms, view }),
    teacherIncome: new TeacherIncome({ accounts, courseLevels, lessons, purse }),
    teacherView: new TeacherView(core, { applications, appraisals, audience, collections, lessons, lessonView }),
    untoldEndings,
    uploads,
    usage: new Usage(core),
    view,
    visits,
    welcomeCoupon: new WelcomeCoupon(core, { coupons, purchases }),
    withdrawals,
  }
}

/** What a capability answers. */
export interface Operations {
  /**
   * All the parts are optional, so a capability fills in only the ways by which it can be reached.
   */
  socket?: SocketHandlers
  api?: ApiHandlers
  /** Addresses that are neither. */
  web?: WebHandlers
  /** What "/dev/give" can hand out, by name. */
  gifts?: Readonly<Record<string, (uid: number, value: unknown) => void>>
}
