import { errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import { checkWords } from '../common/moderation'
import { readPicture } from '../common/picture'
import type { Uploads } from '../common/uploads'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'

export interface Post {
  id: number
  uid: number
  at: number
  title: string
  content: string
  /** 1: above all others; more: only marked so. */
  position: number
  likes: number
  /** Without replies. */
  comments: number
  /** 0 without a comment. */
  commented_at: number
  /** The paths of its pictures. */
  pictures: readonly string[]
}

interface PostDraft extends Pick<Post, 'title' | 'content'> {
  /** As data URLs. */
  pictures: readonly string[]
}

/** Which posts somebody sees, and in what order. */
export type PostView = 'followed' | 'recommended' | 'commented' | 'newest' | 'own'

const [shortestTitle, longestTitle] = [5, 31]
const longestContent = 2000
const mostPictures = 6
const day = 86_400
const hour = 3600

/** `?1` is who asks, `?2` the present. What stands above all others does so wherever it belongs. */
const views: Readonly<Record<PostView, { from?: string; where: string; order: string }>> = {
  followed: { where: 'uid in (select target from follow where uid = ?1)', order: 'id desc' },
  /** Older ones follow: where little is written, it isn't empty. */
  recommended: {
    // The database would rather take one that knows a part of the order, and read all posts.
    from: 'post indexed by post_recommended', where: 'true',
    order: `(uid = ?1 and at > ?2 - ${hour}) desc, at > ?2 - ${30 * day} desc, likes + comments desc, id desc`,
  },
  commented: { where: 'true', order: 'max(at, commented_at) desc, id desc' },
  newest: { where: 'true', order: 'at desc, id desc' },
  own: { where: 'uid = ?1', order: 'id desc' },
}

/** What people write to everybody. */
export class Posts {
  private readonly core: Core
  private readonly uploads: Uploads
  private readonly posts: Table<Omit<Post, 'id'> & { id?: number }>
  private readonly likes: Table<{ post: number; uid: number }>

  constructor(core: Core, uploads: Uploads) {
    this.core = core
    this.uploads = uploads
    this.posts = core.store.table('post')
    this.likes = core.store.table('post_like')
  }

  /** With `word` only what it is about: title or text name it. */
  page(uid: number, view: PostView, word: string, { limit, offset }: Page): Post[] {
    const { from = 'post', where, order } = views[view]
    // Without a word no text has to be looked at: indexes know the rest.
    const named = word && 'and (instr(title, ?5) > 0 or instr(content, ?5) > 0)'
    const sql = `select id from ${from} where ${where} ${named} order by position = 1 desc, ${order} limit ?3 offset ?4`
    const values = [uid, seconds(this.core.clock), limit, offset, ...(word ? [word] : [])]
    return this.core.store.rows(sql, ...values).flatMap(({ id }) => this.find(Number(id)) ?? [])
  }

  find(id: number): Post | undefined {
    const post = this.posts.get({ id })
    return post && { ...post, id }
  }

  need(id: number): Post {
    const post = this.find(id)
    if (!post) throw refuse('帖子不存在或已删除', errnoNotFound)
    return post
  }

  /** Refuses everybody but its author. */
  needOwn(id: number, uid: number): Post {
    const post = this.need(id)
    if (post.uid !== uid) throw refuse('只能删除自己的帖子', errnoNoRight)
    return post
  }

  /** Answers its number. */
  add(uid: number, { title, content, pictures }: PostDraft, { at = seconds(this.core.clock), position = 0 } = {}): number {
    if (title.length < shortestTitle || title.length > longestTitle) throw refuse(`标题需要${shortestTitle}-${longestTitle}个字`)
    if (!content) throw refuse('内容不能为空')
    if (content.length > longestContent) throw refuse(`正文不能超过${longestContent}个字`)
    if (pictures.length > mostPictures) throw refuse(`最多上传${mostPictures}张图片`)
    checkWords(`${title}\n${content}`)
    const files = pictures.map(readPicture)
    return this.posts.put({
      uid, at, title, content, position, likes: 0, comments: 0, commented_at: 0, pictures: files.map((file) => this.uploads.add(file)),
    })
  }

  isLiked(post: number, uid: number): boolean {
    return this.likes.get({ post, uid }) !== undefined
  }

  like(uid: number, { id }: Post, liked: boolean): void {
    if (this.isLiked(id, uid) === liked) return
    if (liked) this.likes.put({ post: id, uid })
    else this.likes.remove({ post: id, uid })
    this.core.store.write('update post set likes = likes + ? where id = ?', liked ? 1 : -1, id)
  }

  remove({ id, pictures }: Post): void {
    this.posts.remove({ id })
    for (const picture of pictures) this.uploads.remove(picture)
  }
}
