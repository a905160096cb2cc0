import type { ShareInfo } from '@/core/protocol/chat'
import {
  resolveShareCardPath, roomShareCard, shareCardTarget, type ShareCard, type ShareCardKind, type SharePayload,
} from '@/core/protocol/share-card'
import type { Accounts } from '../accounts/accounts'
import { gradeOf, strengthGrades } from '../common/grades'
import { wholeAddress } from '../core/addresses'
import type { Events } from '../library/events'
import type { Players } from '../library/players'
import type { Ratings } from '../ratings/ratings'
import type { PlayedGames } from '../records/played-games'

interface Parts {
  accounts: Accounts
  events: Events
  playedGames: PlayedGames
  players: Players
  ratings: Ratings
}

type Words = Omit<ShareInfo, 'link'>
/** What to say of the thing with this id; {} when there is none, or it is none of the asker's business. */
type Describe = (id: number, uid: number) => Words

const results: Readonly<Record<number, string>> = { 1: '红胜', 2: '黑胜', 3: '和棋' }

/** What is said of something when it is shared, and where it opens. */
export class Shares {
  private readonly parts: Parts
  /** Of kinds that are missing here the page that shares knows more. */
  private readonly describers: Partial<Record<ShareCardKind, Describe>> = {
    user: (id) => this.describePerson(id),
    chess: (id, uid) => this.describeGame(id, uid),
    player: (id, uid) => this.describePlayer(id, uid),
    event: (id) => this.describeEvent(id),
  }

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** Whoever gets the address may see what it names: the one who asks gives it away. */
  info(payload: SharePayload, uid: number, address: string): ShareInfo {
    const target = roomShareCard(payload.roomID, payload.mode) ?? shareCardTarget(payload)
    if (target.kind === 'chess') this.parts.playedGames.share(Number(target.id), uid)
    const { image, ...words } = this.describe(target, uid)
    return { ...words, link: address + linkTo(target), ...(image && { image: wholeAddress(image, address) }) }
  }

  describe({ kind, id }: Pick<ShareCard, 'kind' | 'id'>, uid: number): Words {
    return this.describers[kind]?.(Number(id), uid) ?? {}
  }

  private describePerson(id: number): Words {
    const account = this.parts.accounts.find(id)
    if (!account || account.closed_at) return {}
    const { strength, strengthnum } = this.parts.ratings.standing(id)
    return { title: `${account.nickname} 的名片`, desc: `${gradeOf(strengthGrades, strength)}｜对局${strengthnum}`, image: account.avatar }
  }

  private describePlayer(id: number, uid: number): Words {
    const player = this.parts.players.find(id, uid)
    return player ? { title: `${player.playerlevel} ${player.playername}`, desc: `棋谱 ${player.chesssum}｜粉丝 ${player.followsum}` } : {}
  }

  private describeEvent(id: number): Words {
    const event = this.parts.events.find(id)
    return event ? { title: event.name } : {}
  }

  private describeGame(id: number, uid: number): Words {
    const game = this.parts.playedGames.find(id, uid)
    if (!game) return {}
    const rounds = `共 ${Math.ceil(game.line.length / 8)} 回合`
    const title = game.maker ? game.title : `${game.redname} 对 ${game.blackname}`
    return { title, desc: [results[game.result], rounds, game.reason].filter(Boolean).join('，') }
  }
}

/** The app itself where the thing has no page. */
function linkTo({ kind, id, extra = {} }: Pick<ShareCard, 'kind' | 'id' | 'extra'>): string {
  if (kind === 'app' || !resolveShareCardPath({ kind, id, extra, title: '' })) return '/s/app'
  const query = new URLSearchParams(extra).toString()
  return `/s/${kind}/${id}${query && `?${query}`}`
}
