/*
 * Words and settings for the talk below a post; `forumApi.talk` is looked up only when `api` is
 * called.
 */
import type { Talk } from '@/components/comments/talk'
import { forumApi } from '@/page-services'

/** Below posts. */
export const forumTalk: Talk = {
  name: 'post',
  api: () => forumApi.talk,
  invitation: () => '回复…',
  answering: { hint: '回复 @', field: '//@' },
  askComment: '确定删除该评论？删除后返回上一页。',
  askReply: '确定删除该回复？',
  commentGone: '已删除',
  closeAfter: 600,
}
