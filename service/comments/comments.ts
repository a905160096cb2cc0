import type { CommentRow } from '@/core/protocol/comments'
import { errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import type { Accounts } from '../accounts/accounts'
import type { Notices } from '../chat/notices'
import { checkWords } from '../common/moderation'
import { readPicture } from '../common/picture'
import type { Uploads } from '../common/uploads'
import { wholeAddress } from '../core/addresses'
import { minuteText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { Subject, SubjectKind, Subjects } from './subjects'

/** A comment, or a reply in its thread. */
export interface Comment {
  id: number
  kind: SubjectKind
  /** The id of what it is about. */
  ref: number
  /** The comment below which it stands; 0 for a comment. */
  thread: number
  /** The reply in that thread that it answers, 0 for the comment itself. */
  answers: number
  uid: number
  at: number
  likes: number
  sendid?: string
  content: string
  /** The path of its picture, "" without one. */
  picture: string
}

export interface CommentDraft {
  content: string
  /** As a data URL, "" without one. */
  picture: string
  /** The sender's name for it: the same one is kept once. */
  sendid?: string
}

/** Whose comments are asked for, and in what order. */
interface Choice extends Page {
  /** His alone. */
  by?: number
  oldestFirst?: boolean
}

/** Where something is said: `thread` and `answers` as in `Comment`. */
export type Place = Pick<Comment, 'kind' | 'ref' | 'thread' | 'answers'>

interface Like {
  comment: number
  uid: number
}

interface Parts {
  accounts: Accounts
  notices: Notices
  subjects: Subjects
  uploads: Uploads
}

const longestText = 500
const previewedReplies = 2
const newestFirst = 'id desc'
/** As long as somebody finds what he has just said above what people like best. */
const freshFor = 600

/** What people say of records, lessons and posts, and to each other about them. */
export class Comments {
  private readonly core: Core
  private readonly parts: Parts
  private readonly comments: Table<Omit<Comment, 'id'> & { id?: number }>
  private readonly likes: Table<Like>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.comments = core.store.table('comment')
    this.likes = core.store.table('comment_like')
  }

  count(kind: SubjectKind, ref: number): number {
    return this.comments.count({ kind, ref, thread: 0 })
  }

  /** Without replies, newest first. */
  page(uid: number, { kind, ref }: Pick<Place, 'kind' | 'ref'>, { by, oldestFirst, ...page }: Choice): Comment[] {
    this.subjectOf({ kind, ref }, uid)
    return this.found({ kind, ref, thread: 0, ...(by && { uid: by }) }, { order: oldestFirst ? 'id' : newestFirst, ...page })
  }

  /** The same, but what people like best first. */
  hotPage(uid: number, { kind, ref }: Pick<Place, 'kind' | 'ref'>, { by = 0, limit, offset }: Omit<Choice, 'oldestFirst'>): Comment[] {
    this.subjectOf({ kind, ref }, uid)
    const rows = this.core.store.rows(
      `select id from comment where kind = ?1 and ref = ?2 and thread = 0 and (?3 = 0 or uid = ?3)
       order by (uid = ?4 and at > ?5) desc, likes desc, id desc limit ?6 offset ?7`,
      kind, ref, by, uid, seconds(this.core.clock) - freshFor, limit, offset,
    )
    return rows.flatMap(({ id }) => this.get(Number(id)) ?? [])
  }

  countReplies(thread: number): number {
    return this.comments.count({ thread })
  }

  /** What its author is called; "" when it is gone. */
  authorOf(id: number): string {
    const uid = this.get(id)?.uid
    return uid ? this.parts.accounts.get(uid).nickname : ''
  }

  /** Newest first, so that whoever has just answered sees it. */
  replies(uid: number, thread: number, page: Page): Comment[] {
    this.need(uid, thread)
    return this.found({ thread }, { order: newestFirst, ...page })
  }

  /** Refuses whoever may not see what it is about. */
  need(uid: number, id: number): Comment {
    const comment = this.get(id)
    if (!comment) throw refuse('评论不存在或已删除', errnoNotFound)
    this.subjectOf(comment, uid)
    return comment
  }

  /** Answers its number. */
  add(uid: number, place: Place, { content, picture, sendid }: CommentDraft, at = seconds(this.core.clock)): number {
    const known = sendid && this.comments.get({ uid, sendid })?.id
    if (known) return known
    const subject = this.subjectOf(place, uid)
    const answered = this.answeredBy(place)
    if (!content && !picture) throw refuse('请输入评论内容')
    if (content.length > longestText) throw refuse(`评论不能超过 ${longestText} 个字`)
    checkWords(content)
    const comment = { ...place, uid, at, likes: 0, sendid, content, picture: picture && this.parts.uploads.add(readPicture(picture)) }
    const id = this.comments.put(comment)
    this.tellOfComment({ ...comment, id }, subject, answered)
    return id
  }

  isLiked(id: number, uid: number): boolean {
    return this.likes.get({ comment: id, uid }) !== undefined
  }

  /** Answers whether he likes it now. */
  toggleLike(uid: number, comment: Comment): boolean {
    const liked = !this.isLiked(comment.id, uid)
    this.like(uid, comment, liked)
    return liked
  }

  like(uid: number, comment: Comment, liked: boolean): void {
    const like = { comment: comment.id, uid }
    if (this.isLiked(comment.id, uid) === liked) return
    if (liked) {
      this.likes.put(like)
      this.tellOfLike(uid, comment)
    } else this.likes.remove(like)
    this.core.store.write('update comment set likes = likes + ? where id = ?', liked ? 1 : -1, comment.id)
  }

  /** With all that was replied to it. Whoever teaches there keeps order. */
  remove(uid: number, comment: Comment): void {
    if (comment.uid !== uid && this.subjectOf(comment, uid).teacher !== uid) throw refuse('只能删除自己的评论', errnoNoRight)
    this.drop({ id: comment.id }, [comment, ...this.found({ thread: comment.id })])
  }

  /** For what people can't talk about any more. */
  removeAll(kind: SubjectKind, ref: number): void {
    this.drop({ kind, ref }, this.found({ kind, ref }))
  }

  /** For an app at this address; a comment comes with its newest replies. */
  row(comment: Comment, asker: number, address: string, subject = this.subjectOf(comment, asker)): CommentRow {
    const { id, ref, thread, answers, uid, at, likes, content, picture } = comment
    const { accounts } = this.parts
    const { nickname, avatar } = accounts.get(uid)
    const answered = answers && this.get(answers)
    const replies = thread ? [] : this.found({ thread: id }, { order: newestFirst, limit: previewedReplies })
    const { title: bookname, teacher } = subject
    const teaches = (other: number): boolean => teacher !== undefined && other === teacher
    // Newer replies don't hide what the teacher says.
    const [answer] = !teacher || thread || replies.some((reply) => teaches(reply.uid)) ? [] : this.found({ thread: id, uid: teacher }, { order: newestFirst, limit: 1 })
    return {
      id, pid: answers || thread, uid, nickname, avatar: wholeAddress(avatar, address), content, images: picture && wholeAddress(picture, address),
      addtime: minuteText(at),
      replynum: thread ? 0 : this.countReplies(id), prizenum: likes,
      islike: this.isLiked(id, asker) ? 1 : 0, canDelete: uid === asker || teaches(asker) ? 1 : 0,
      ...(answered && { answered: accounts.get(answered.uid).nickname }),
      ...(teaches(uid) && { teachername: nickname }),
      ...(answer && { teacherreply: answer.content || '[图片]' }),
      reply: replies.map((reply) => this.row(reply, asker, address, subject)),
      lessonid: ref, bookname,
    }
  }

  /** All about the same thing. */
  rows(comments: readonly Comment[], asker: number, address: string): CommentRow[] {
    const [first] = comments
    const subject = first && this.subjectOf(first, asker)
    return comments.map((comment) => this.row(comment, asker, address, subject))
  }

  private drop(where: Partial<Comment>, gone: readonly Comment[]): void {
    this.comments.remove(where)
    for (const { picture } of gone) this.parts.uploads.remove(picture)
  }

  /** Refuses whoever may not see it. */
  private subjectOf({ kind, ref }: Pick<Comment, 'kind' | 'ref'>, uid: number): Subject {
    return this.parts.subjects[kind].need(ref, uid)
  }

  private get(id: number): Comment | undefined {
    return this.found({ id })[0]
  }

  private found(where: Partial<Comment>, selection?: Parameters<typeof this.comments.find>[1]): Comment[] {
    return this.comments.find(where, selection).map(({ id = 0, ...row }) => ({ id, ...row }))
  }

  /** What a reply answers; it stands where the reply says. */
  private answeredBy({ kind, ref, thread, answers }: Place): Comment | null {
    if (!thread) return null
    const answered = this.get(answers || thread)
    const isThere = answered?.kind === kind && answered.ref === ref && answered.thread === (answers ? thread : 0)
    if (!answered || !isThere) throw refuse('要回复的评论已删除', errnoNotFound)
    return answered
  }

  private tellOfComment({ id, kind, ref, thread, uid, content, picture }: Comment, { title, owners }: Subject, answered: Comment | null): void {
    const { notices, subjects } = this.parts
    const { type } = subjects[kind]
    if (!type) return
    const facts = { id: ref, uid, content, type, title, commentid: thread || id, images: picture }
    if (answered) notices.tellOf(answered.uid, 'comment', { ...facts, comment_type: 'reply', p_content: answered.content || '[图片]' })
    else for (const owner of new Set(owners)) notices.tellOf(owner, 'comment', { ...facts, comment_type: 'comment' })
  }

  private tellOfLike(uid: number, comment: Comment): void {
    const { id, kind, ref, thread, content } = comment
    const { type } = this.parts.subjects[kind]
    if (!type) return
    const facts = {
      id: ref, uid, content: content || '[图片]', type, title: this.subjectOf(comment, uid).title,
      commentid: thread || id, comment_type: thread ? 'reply' : 'comment',
    } as const
    this.parts.notices.tellOf(comment.uid, 'prize', facts, `comment ${id} ${uid}`)
  }
}
