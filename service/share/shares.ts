/*
 * Finds the words, the picture and the address for whatever is shared. `info` makes a card of what
 * the app sent, opens a shared game to others, describes the card and adds the link. The landing
 * page reads the card back from that link and calls `describe` itself, with uid 0, so everything
 * it needs has to fit into kind, id and extra. A table leads from each kind to its describer,
 * which asks the stores in `parts`.
 */
import type { ShareInfo } from '@/core/protocol/chat'
import {
  resolveShareCardPath, roomShareCard, sharedOpeningsOf, shareCardTarget, type ShareCard, type ShareCardKind, type SharedOpenings,
  type SharePayload,
} from '@/core/protocol/share-card'
import type { Accounts } from '../accounts/accounts'
import { gradeOf, strengthGrades } from '../common/grades'
import { wholeAddress } from '../core/addresses'
import type { Clubs } from '../clubs/clubs'
import type { Posts } from '../forum/posts'
import type { Events } from '../library/events'
import type { Lessons } from '../lessons/lessons'
import type { Players } from '../library/players'
import type { Ratings } from '../ratings/ratings'
import type { PlayedGames } from '../records/played-games'
import { recordName } from '../records/record-view'
import type { Asked } from '../wire/input'

interface Parts {
  accounts: Accounts
  clubs: Clubs
  events: Events
  lessons: Lessons
  playedGames: PlayedGames
  players: Players
  posts: Posts
  ratings: Ratings
}

type Words = Omit<ShareInfo, 'link'>
/** What to say of the thing with this id; {} when there is none, or it is none of the asker's business. */
type Describe = (id: number, uid: number, extra: ShareCard['extra']) => Words

/**
 * Another number gives undefined, which `describeGame` leaves out of its sentence.
 */
const results: Readonly<Record<number, string>> = { 1: '红胜', 2: '黑胜', 3: '和棋' }

const sharedTrees: Readonly<Record<string, string | undefined>> = { players: '大师开局', all_s: '业余开局', all_AI: '全部AI棋手' }

/** Of a post's text. */
const longestExcerpt = 40

/** What is said of something when it is shared, and where it opens. */
export class Shares {
  private readonly parts: Parts
  /**
   * These functions read `parts` only when they are called. The field is set up before the
   * constructor's body assigns `parts`, so a describer must not reach for it here. The type
   * demands an entry for every kind.
   */
  private readonly describers: Readonly<Record<ShareCardKind, Describe>> = {
    user: (id) => this.describePerson(id),
    chess: (id, uid) => this.describeGame(id, uid),
    player: (id, uid) => this.describePlayer(id, uid),
    association: (id) => this.describeClub(id),
    event: (id) => this.describeEvent(id),
    lesson: (id) => this.describeLesson(id),
    teacher: (id) => this.describeTeacher(id),
    post: (id) => this.describePost(id),
    // The app's card has no thing to look up: what there is to say of it stands in `extra`.
    app: (_id, uid, extra) => this.describeOpenings(extra, uid),
    // The page that shares them knows more.
    endgame: () => ({}),
    room: () => ({}),
  }

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** Whoever gets the address may see what it names: the one who asks gives it away. */
  info(payload: Asked<SharePayload>, uid: number, address: string): ShareInfo {
    // Rooms are tried first; any other payload goes by its type.
    const shared = roomShareCard(payload.roomID, payload.mode) ?? shareCardTarget(payload)
    // Whoever opens an account after an invitation to the app counts as a friend of the one who sent it.
    const target = payload.type === 'index_vsko' && shared.kind === 'app' ? { ...shared, extra: { parentid: String(uid) } } : shared
    // The uid goes along because it matters who shares: a stranger's request must leave a hidden
    // game hidden.
    if (target.kind === 'chess') this.parts.playedGames.share(Number(target.id), uid)
    // The picture is taken out to be made a whole address with the host that was asked. Where
    // there is none, the answer has no `image` field at all.
    const { image, ...words } = this.describe(target, uid)
    return { ...words, link: address + linkTo(target), ...(image && { image: wholeAddress(image, address) }) }
  }

  /**
   * An empty id becomes 0 here, which the app's describer ignores.
   */
  describe({ kind, id, extra }: Pick<ShareCard, 'kind' | 'id' | 'extra'>, uid: number): Words {
    return this.describers[kind](Number(id), uid, extra)
  }

  private describeOpenings(extra: ShareCard['extra'] = {}, uid: number): Words {
    const { accounts, players } = this.parts
    const openings = sharedOpeningsOf(extra)
    if (!openings) return {}
    const { cateType = '', infoUid, role } = extra
    // NaN without an `infoUid`; it is used below only where `cateType` speaks of one person.
    const id = Number(infoUid)
    // With "user_s", 1001 and role "b" the nickname leads to "楚河渔翁 - 执黑开局树". With "all_s" there is
    // no name, and the title is 业余开局 from `sharedTrees`; a `cateType` that isn't listed there
    // leaves the title undefined.
    const name = cateType === 'player' ? players.find(id, uid)?.playername : cateType.startsWith('user_') ? accounts.find(id)?.nickname : undefined
    const words: Readonly<Record<SharedOpenings, Words>> = {
      tree: { title: name ? `${name} - 执${role === 'b' ? '黑' : '红'}开局树` : sharedTrees[cateType], desc: '每一着之后的胜、和、负' },
      education: cateType === 'players' ? { title: '布局库', desc: '大师的布局和对局' } : { title: name ?? 'AI私教', desc: '各阶段的得分和失误' },
    }
    return words[openings]
  }

  /**
   * A closed account is treated like one that never existed, so its name no longer appears under
   * old links.
   */
  private describePerson(id: number): Words {
    const account = this.parts.accounts.find(id)
    if (!account || account.closed_at) return {}
    const { strength, strengthnum } = this.parts.ratings.standing(id)
    return { title: `${account.nickname} 的名片`, desc: `${gradeOf(strengthGrades, strength)}｜对局${strengthnum}`, image: account.avatar }
  }

  private describePlayer(id: number, uid: number): Words {
    const player = this.parts.players.find(id, uid)
    return player ? { title: `${player.playername}的棋谱`, desc: `${player.playerlevel}，共 ${player.chesssum} 局` } : {}
  }

  private describeEvent(id: number): Words {
    const title = this.parts.events.nameOf(id)
    return title ? { title, desc: '棋手和全部对局' } : {}
  }

  private describeClub(id: number): Words {
    const club = this.parts.clubs.find(id)
    return club ? { title: club.name, desc: `棋社号 ${id}，${club.members} 名成员` } : {}
  }

  private describeLesson(id: number): Words {
    const { lessons } = this.parts
    const lesson = lessons.get(id)
    if (!lesson) return {}
    return { title: lesson.bookname, desc: `${lessons.needTeacher(lesson.teacher).name}主讲，共 ${lessons.countSections(id)} 节`, image: lesson.images }
  }

  private describeTeacher(id: number): Words {
    const teacher = this.parts.lessons.teacher(id)
    return teacher ? { title: `${teacher.name}讲师`, desc: teacher.title, image: teacher.photo } : {}
  }

  /**
   * A post without pictures gives undefined here, and `info` then sends no picture. The excerpt
   * counts UTF-16 units, so an emoji at its end can be cut in half.
   */
  private describePost(id: number): Words {
    const post = this.parts.posts.find(id)
    return post ? { title: post.title, desc: post.content.slice(0, longestExcerpt), image: post.pictures[0] } : {}
  }

  /**
   * The store is asked with the uid, so a game that this user may not see looks like one that
   * doesn't exist.
   */
  private describeGame(id: number, uid: number): Words {
    const game = this.parts.playedGames.find(id, uid)
    if (!game) return {}
    // Eight characters of `line` are a round, and a round that was begun counts: 8 give 1, 12 give
    // 2.
    const rounds = `共 ${Math.ceil(game.line.length / 8)} 回合`
    // An unknown result or an empty reason is dropped before joining, so no comma is left over.
    return { title: recordName(game), desc: [results[game.result], rounds, game.reason].filter(Boolean).join('，') }
  }
}

/** The app itself where the thing has no page. */
function linkTo({ kind, id, extra = {} }: Pick<ShareCard, 'kind' | 'id' | 'extra'>): string {
  // The landing page answers 404 to a card without a route, so such a card gets the app's bare
  // address and loses its `extra`. The title is empty because only the existence of a route counts
  // here.
  if (!resolveShareCardPath({ kind, id, extra, title: '' })) return '/s/app'
  const query = new URLSearchParams(extra).toString()
  // Empty parts vanish with their separators: lesson 7 gives "/s/lesson/7", an invitation
  // "/s/app?parentid=1002".
  return `/s/${kind}${id && `/${id}`}${query && `?${query}`}`
}
