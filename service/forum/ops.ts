/*
 * Answers forum requests: bodies are read into plain values, handed to posts, comments, follows
 * and accounts, and the results shaped into rows. Nothing is kept here between calls; what lasts
 * lies in the services passed in. Contents are decoded on the way in and encoded again on the way
 * out, so the services work on plain text. Rows depend on who asks, since likes, follows and
 * picture addresses do, and so the call is passed down to each row.
 */
import type { NewWords } from '@/core/protocol/comments'
import type { ForumItem, ForumTag, PostCommentRow, PostReplyRow, PostRow, PostsQuery } from '@/core/protocol/forum'
import type { Comment, CommentDraft, Place } from '../comments/comments'
import { wholeAddress } from '../core/addresses'
import { badRequest } from '../core/refusal'
import type { Operations, Service } from '../service'
import { entryOf, flag, needed, oneOf, page, text, uid as readId, whole, type Asked } from '../wire/input'
import { apiOps, type Call } from '../wire/registry'
import type { Post, PostView } from './posts'

const psize = 10
const previewedReplies = 2
/** Of a text as it travels: each character may become nine. */
const longestSent = 20_000

/**
 * `id` is what viewOf compares with `tabid`; `view` stays here, as tab_list leaves it out. The
 * view 'commented' has no tab of its own: it is reached from 'newest'.
 */
const tabs: readonly (ForumTag & { view: PostView })[] = [
  { id: '1', tagname: '关注', view: 'followed' },
  { id: '2', tagname: '推荐', view: 'recommended' },
  { id: '3', tagname: '最新', view: 'newest' },
  { id: '4', tagname: '我的', view: 'own' },
]
/**
 * Numbers come from the order: 开局 is '1', 赛事 is '4'. Moving one renumbers what clients send as
 * `tagid`.
 */
const tags: readonly ForumTag[] = ['开局', '中局', '残局', '赛事'].map((tagname, index) => ({ id: String(index + 1), tagname }))

/** Texts and the pictures of a post travel percent-encoded, whatever stands in them. */
function decoded(value: string): string {
  try {
    // Trimmed after decoding, so that encoded blanks go too: "%20%20" becomes "". A broken escape
    // such as "%E4%" throws and ends as a bad request.
    return decodeURIComponent(value).trim()
  } catch {
    throw badRequest()
  }
}

function draftOf({ content, uploadFile, sendid }: Asked<NewWords>): CommentDraft {
  // The length is checked while the text is still encoded: 2000 Chinese characters arrive as
  // 18,000, which fits. An empty `sendid` becomes undefined.
  return { content: decoded(text(content, longestSent)), picture: String(uploadFile ?? ''), sendid: text(sendid, 64) || undefined }
}

function viewOf({ tabid, sort_id }: Asked<PostsQuery>): PostView {
  // No `tabid` and an unknown one both lead to the recommended posts.
  const { view } = tabs.find(({ id }) => id === String(tabid ?? '2')) ?? { view: 'recommended' }
  // `sort_id` is looked at under the newest tab alone: 1 there puts posts with fresh comments
  // first.
  return view === 'newest' && whole(sort_id, { or: 0 }) === 1 ? 'commented' : view
}

export function forumOperations({ accounts, attempts, comments, follows, posts }: Service): Operations {
  function authorOf(uid: number) {
    const { nickname, avatar } = accounts.get(uid)
    return { uid, nickname, avatar }
  }

  function postRow({ id, uid, ...post }: Post, asker: Call): PostRow {
    return {
      id, ...authorOf(uid), posttitle: encodeURIComponent(post.title), content: encodeURIComponent(post.content),
      images: post.pictures.map((picture) => wholeAddress(picture, asker.address)), addtime: post.at, replay_time: post.commented_at,
      prizenum: post.likes, replynum: post.comments, islike: posts.isLiked(id, asker.uid) ? 1 : 0, position: post.position,
      isFollow: follows.state(asker.uid, uid),
    }
  }

  // `answers` is 0 where nobody in particular is answered; spreading 0 adds nothing, so the row
  // then has no `answered`.
  function replyRow({ id, answers, uid, content, picture, at, likes }: Comment, asker: Call): PostReplyRow {
    return {
      id, pid: answers, ...(answers && { answered: comments.authorOf(answers) }), ...authorOf(uid), content: encodeURIComponent(content),
      images: picture ? [wholeAddress(picture, asker.address)] : [], addtime: at, prizenum: likes, islike: comments.isLiked(id, asker.uid) ? 1 : 0,
    }
  }

  function commentRow(comment: Comment, asker: Call): PostCommentRow {
    // The list is a preview, the count is not: with seven replies the row says 7 and carries two.
    const newest = comments.replies(asker.uid, comment.id, { limit: previewedReplies, offset: 0 })
    return { ...replyRow(comment, asker), reply: { count: comments.countReplies(comment.id), list: newest.map((reply) => replyRow(reply, asker)) } }
  }

  /** What is said about posts alone: comments on other things have operations of their own. */
  function commentOf(uid: number, id: unknown): Comment {
    const comment = comments.need(uid, readId(id))
    // Comments share their numbers across kinds. Reading, answering, liking and removing here all
    // pass this check, so a number from elsewhere is refused.
    if (comment.kind !== 'post') throw badRequest()
    return comment
  }

  function add(uid: number, place: Omit<Place, 'kind'>, body: Asked<NewWords>): Comment {
    // Read back by its new number, so the row shows what was stored.
    return comments.need(uid, comments.add(uid, { kind: 'post', ...place }, draftOf(body)))
  }

  return {
    api: apiOps({
      'tieba/tab_list': { who: 'any', run: () => tabs.map(({ id, tagname }) => ({ id, tagname })) },
      'tieba/tag_list': { who: 'any', run: () => [...tags] },
      'tieba/tieba_list': {
        who: 'any',
        run(call, body) {
          // Posts store no tag. `tagid` 2 becomes the word 中局, which title or content must
          // contain; an unknown or missing one gives "", which filters nothing.
          const word = tags.find(({ id }) => id === String(body.tagid ?? ''))?.tagname ?? ''
          return posts.page(call.uid, viewOf(body), word, page(body, psize)).map((post) => postRow(post, call))
        },
      },
      'tieba/tieba_get': { who: 'any', run: (call, { id }) => postRow(posts.need(readId(id)), call) },
      'tieba/tieba_add': {
        who: 'user',
        fills: () => true,
        mostAnHour: 20,
        run({ uid }, body) {
          // All pictures come in one string, parted by "|", which base64 never contains. Splitting
          // "" gives one empty entry; the filter drops it.
          const pictures = decoded(String(body.uploadFile ?? '')).split('|').filter(Boolean)
          const draft = { title: needed(body.posttitle, longestSent), content: decoded(text(body.content, longestSent)), pictures }
          attempts.once(uid, body.attempt, () => String(posts.add(uid, draft)))
          return null
        },
      },
      'tieba/comment_list': {
        who: 'any',
        run(call, body) {
          // Needed before the list: a missing post is refused instead of looking like one without
          // comments, and its author is whom `owner` narrows the list to.
          const { id, uid: author } = posts.need(readId(body.post_id))
          const choice = { ...page(body, psize), by: flag(body.owner ?? 0) ? author : undefined }
          const place = { kind: 'post', ref: id } as const
          const sort = oneOf(body.sort ?? '', ['', 'asc', 'desc'])
          // An empty `sort` asks for the hot order; only 'asc' and 'desc' go by time.
          const found = sort ? comments.page(call.uid, place, { ...choice, oldestFirst: sort === 'asc' }) : comments.hotPage(call.uid, place, choice)
          return found.map((comment) => commentRow(comment, call))
        },
      },
      'tieba/comment_get': { who: 'any', run: (call, { id }) => commentRow(commentOf(call.uid, id), call) },
      'tieba/comment_add': {
        who: 'user',
        fills: () => true,
        mostAnHour: 100,
        // `thread` 0 puts it directly below the post; the triggers on comments count only these in
        // the post's `comments`.
        run: (call, body) => commentRow(add(call.uid, { ref: readId(body.post_id), thread: 0, answers: 0 }, body), call),
      },
      'tieba/reply_list': {
        who: 'any',
        run: (call, body) => comments.replies(call.uid, commentOf(call.uid, body.comment_id).id, page(body, psize)).map((reply) => replyRow(reply, call)),
      },
      'tieba/reply_add': {
        who: 'user',
        fills: () => true,
        mostAnHour: 100,
        run(call, body) {
          // The post is taken from the comment, not from the body, so a reply can't end up under
          // another post than its thread.
          const { id: thread, ref } = commentOf(call.uid, body.comment_id)
          return replyRow(add(call.uid, { ref, thread, answers: whole(body.pid, { or: 0 }) }, body), call)
        },
      },
      /** Without a wish it changes what holds. */
      'tieba/prize': {
        who: 'user',
        mostAnHour: 1000,
        run({ uid }, { type, id, like }) {
          // Three cases: true, false, and null for no wish. `??` below replaces only null, so a
          // plain false still takes the like away.
          const wish = like === undefined ? null : flag(like) === 1
          const likePost = () => {
            const post = posts.need(readId(id))
            const liked = wish ?? !posts.isLiked(post.id, uid)
            posts.like(uid, post, liked)
            return liked
          }
          const likeComment = () => {
            const comment = commentOf(uid, id)
            const liked = wish ?? !comments.isLiked(comment.id, uid)
            comments.like(uid, comment, liked)
            return liked
          }
          // Comments and replies are found the same way, so both share one function. Only the one
          // picked by `type` is called.
          const likes: Readonly<Record<ForumItem, () => boolean>> = { post: likePost, comment: likeComment, reply: likeComment }
          return entryOf(likes, type)()
        },
      },
      'tieba/dele': {
        who: 'user',
        run({ uid }, { type, id }) {
          const removeComment = () => comments.remove(uid, commentOf(uid, id))
          const removals: Readonly<Record<ForumItem, () => void>> = {
            post() {
              const post = posts.needOwn(readId(id), uid)
              // Without its post no comment has to be counted anew.
              posts.remove(post)
              // The trigger post_gone clears only the likes of the post, so its comments are
              // removed here.
              comments.removeAll('post', post.id)
            },
            comment: removeComment,
            reply: removeComment,
          }
          entryOf(removals, type)()
          return null
        },
      },
    }),
  }
}
