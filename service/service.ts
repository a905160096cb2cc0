import { Accounts } from './accounts/accounts'
import { Cancellations } from './accounts/cancellations'
import { ProviderLogins } from './accounts/provider-logins'
import type { Core } from './core/core'
import { Analyses } from './engine/analyses'
import { Computer } from './engine/computer'
import { EnginePool } from './engine/engine-pool'
import { Evaluations } from './engine/evaluations'
import { Referee } from './engine/referee'
import type { Engine } from './engine/search'
import { UciEngine } from './engine/uci-engine'
import { Blacklist } from './members/blacklist'
import { Feedback } from './members/feedback'
import { Follows } from './members/follows'
import { Members, nowhere } from './members/members'
import { Reports } from './members/reports'
import { Orders } from './orders/orders'
import { GroupChats } from './chat/group-chats'
import { Messages } from './chat/messages'
import { Notices } from './chat/notices'
import { PrivateChats } from './chat/private-chats'
import { Uploads } from './common/uploads'
import { Usage } from './common/usage'
import { Providers } from './providers/providers'
import { Purse } from './purse/purse'
import { LevelScores } from './ratings/level-scores'
import { Ratings } from './ratings/ratings'
import { PlayedGames } from './records/played-games'
import { Records } from './records/records'
import { Shares } from './share/shares'
import type { ApiHandlers, SocketHandlers } from './wire/registry'
import type { WebHandlers } from './wire/web'

/** The core and the capabilities, each under its name. */
export type Service = ReturnType<typeof buildService>

export function buildService(core: Core, openEngine: () => Engine = () => new UciEngine()) {
  const accounts = new Accounts(core)
  const blacklist = new Blacklist(core)
  const follows = new Follows(core)
  const orders = new Orders(core)
  const ratings = new Ratings(core)
  const records = new Records(core, accounts)
  const engines = new EnginePool(openEngine, core.settings.engineWorkers)
  const evaluations = new Evaluations(core, engines)
  const providers = new Providers(core)
  const referee = new Referee(core, { records, evaluations })
  const members = new Members(core, { accounts, blacklist, follows, orders, ratings, placeOf: () => nowhere })
  const uploads = new Uploads(core)
  const playedGames = new PlayedGames(core, { members, records })
  const messages = new Messages(core, { playedGames, uploads })
  return {
    ...core,
    accounts,
    analyses: new Analyses(core, { engines, evaluations, orders }),
    blacklist,
    cancellations: new Cancellations(core, { accounts, orders, records, uploads }),
    computer: new Computer(core, { engines, orders, referee }),
    engines,
    evaluations,
    feedback: new Feedback(core),
    follows,
    groupChats: new GroupChats(core, { members, messages }),
    levelScores: new LevelScores(core),
    members,
    messages,
    notices: new Notices(core, follows),
    orders,
    playedGames,
    privateChats: new PrivateChats(core, { accounts, blacklist, follows, messages }),
    providerLogins: new ProviderLogins(core, { accounts, providers }),
    providers,
    purse: new Purse(core),
    ratings,
    records,
    referee,
    reports: new Reports(core),
    shares: new Shares({ accounts, playedGames, ratings }),
    uploads,
    usage: new Usage(core),
  }
}

/** What a capability answers. */
export interface Operations {
  socket?: SocketHandlers
  api?: ApiHandlers
  /** Addresses that are neither. */
  web?: WebHandlers
  /** What "/dev/give" can hand out, by name. */
  gifts?: Readonly<Record<string, (uid: number, value: unknown) => void>>
}
