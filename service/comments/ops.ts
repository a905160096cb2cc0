/*
 * Turns the app's comment requests into calls on the comments service. Each operation reads the
 * loosely typed body into a place, a page or a comment id, and leaves it to the service to decide
 * whether that user may see or change the comment. Lists and single comments go back through the
 * service's row builders with the caller's uid and address.
 */
import { commentedTypes, type CommentedType, type CommentPlace } from '@/core/protocol/comments'
import type { Operations, Service } from '../service'
import { codeOf, oneOf, page, text, uid as readUid, whole, type Asked } from '../wire/input'
import { apiOps, raw } from '../wire/registry'
import type { Comment, Place } from './comments'
import type { SubjectKind } from './subjects'

const psize = 10
const longestSent = 2000

const kinds: Readonly<Record<CommentedType, SubjectKind>> = { [commentedTypes.lesson]: 'lesson', [commentedTypes.record]: 'chess' }

function kindOf({ type }: { type: unknown }): SubjectKind {
  // A request without a type is about a lesson.
  return kinds[codeOf(type, commentedTypes, commentedTypes.lesson)]
}

function placeOf(body: Asked<CommentPlace>): Place {
  const isReply = oneOf(body.commentType, ['comment', 'reply']) === 'reply'
  // For a reply, commentId names the comment that heads the thread; 0 marks a comment that starts
  // one.
  const thread = isReply ? readUid(body.commentId) : 0
  // When posting, replyId is the reply being answered, and 0 means the thread's head.
  return { kind: kindOf(body), ref: readUid(body.id), thread, answers: isReply ? whole(body.replyId, { or: 0 }) : 0 }
}

export function commentOperations({ comments }: Service): Operations {
  /** The comment that is named, or the reply below it. */
  function named(uid: number, body: Asked<CommentPlace>): Comment {
    // Here replyId is the reply itself, the one to like or delete, unlike in placeOf.
    return comments.need(uid, readUid(oneOf(body.commentType, ['comment', 'reply']) === 'reply' ? body.replyId : body.commentId))
  }

  return {
    api: apiOps({
      'comment/getCommentList': {
        who: 'any',
        run({ uid, address }, body) {
          const mine = whole(body.ismine, { or: 0 }) === 1
          // Visitors have said nothing.
          if (mine && !uid) return []
          // With by left undefined the list covers everybody's comments.
          const [subject, part] = [{ kind: kindOf(body), ref: readUid(body.lessonid) }, { ...page(body, psize), by: mine ? uid : undefined }]
          // Any order but 'time', a missing one included, gives the hot list.
          return comments.rows(body.orderby === 'time' ? comments.page(uid, subject, part) : comments.hotPage(uid, subject, part), uid, address)
        },
      },
      'comment/getComment': {
        who: 'any',
        run: ({ uid, address }, { commentid }) => comments.row(comments.need(uid, readUid(commentid)), uid, address),
      },
      'comment/getReplyList': {
        who: 'any',
        run: ({ uid, address }, body) => comments.rows(comments.replies(uid, readUid(body.commentid), page(body, psize)), uid, address),
      },
      'comment/postComment': {
        who: 'user',
        fills: () => true,
        mostAnHour: 100,
        run({ uid }, body) {
          // An empty sendid becomes undefined: the unique index on uid and sendid would refuse a
          // user's second comment with ''.
          const draft = { content: text(body.content, longestSent), picture: String(body.uploadFile ?? ''), sendid: text(body.sendid, 64) || undefined }
          comments.add(uid, placeOf(body), draft)
          return null
        },
      },
      'comment/postPrize': {
        who: 'user',
        mostAnHour: 1000,
        // One call both sets and takes back a like; the type tells which of the two happened.
        run: ({ uid }, body) => ({ type: comments.toggleLike(uid, named(uid, body)) ? 1 : 0 }),
      },
      'comment/deleteComment': {
        who: 'user',
        run({ uid }, body) {
          comments.remove(uid, named(uid, body))
          return null
        },
      },
      /** Only records ask for it. */
      'comment/countComment': { who: 'any', run: (_call, { id }) => raw({ message: comments.count('chess', readUid(id)) }) },
    }),
  }
}
