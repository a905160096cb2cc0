/*
 * Holds one post and carries out what the user does with it: like, follow its author, remove,
 * report and share. Changes travel through tellPostChanged, and followPosts brings those for this
 * id back into the record, whether they began here or on another page. load has to run first;
 * until then there is no post and most actions do nothing or fall back to defaults.
 */
import { computed, proxyRefs, ref } from 'vue'
import { toggleLike } from '@/components/comments/comment-like'
import { removeAfterAsking } from '@/components/comments/removal'
import { changeFollow, emitFollowsChanged } from '@/components/user/follow-change'
import type { ReportType } from '@/components/user/report-types'
import { reportUser } from '@/components/user/report-user'
import { joined } from '@/core/late'
import type { ReportCategory } from '@/core/protocol/reports'
import { toast } from '@/kit/dialogs'
import type { PostRecord } from '@/network/talk/forum-api'
import { forumApi, shareSheet } from '@/page-services'
import { appDisplayName } from '@/utils/product'
import { currentUid } from '@/utils/stored'
import { requireLogin } from '@/wiring'
import { followPosts, tellPostChanged } from '../forum/post-changed'

export const postReportReasons: readonly ReportType[] = [
  { type: 'sex', name: '色情|广告|政治敏感' },
  { type: 'curse', name: '粗言秽语' },
  { type: 'other', name: '其他' },
]

const [longestReported, longestShared] = [20, 40]

/** A post, and what the user can do with it. */
export function usePost(id: string) {
  const post = ref<PostRecord | null>(null)
  // A post without a uid is nobody's own, even when currentUid() is empty as well.
  const isOwnPost = computed(() => post.value !== null && post.value.uid !== '' && post.value.uid === currentUid())
  const canFollowAuthor = computed(() => !isOwnPost.value && Boolean(post.value?.uid && currentUid()))

  // Only the fields that the message carries are overwritten. follow relies on this, as it never
  // touches the record itself.
  followPosts(({ id: changed, deleted, ...changes }) => {
    if (changed !== id || !post.value) return
    if (deleted) post.value = null
    else Object.assign(post.value, changes)
  })

  // A second tap would undo the first.
  const follow = joined(async () => {
    const { uid = '', isFollow = 0 } = post.value ?? {}
    // The new state is told before the service has answered. From 0 it goes to 1 at once, and a
    // null status puts it back to 0.
    tellPostChanged({ id, isFollow: isFollow ? 0 : 1 })
    const status = await changeFollow(uid, isFollow > 0, isFollow ? '已取消关注' : '已关注')
    tellPostChanged({ id, isFollow: status ?? isFollow })
    if (status !== null) emitFollowsChanged({ uid, status })
  })

  return proxyRefs({
    post,
    isOwnPost,
    canFollowAuthor,
    /** False: there is none any more. */
    async load(): Promise<boolean> {
      post.value = await forumApi.fetchPost(id)
      return post.value !== null
    },
    async like(): Promise<void> {
      // The record is held across the wait, so that the values told afterwards belong to the one
      // that was toggled, even if load has replaced the post meanwhile.
      const item = post.value
      if (!item || !requireLogin()) return
      await toggleLike(item, (wanted) => forumApi.togglePostLike('post', id, wanted))
      tellPostChanged({ id, islike: item.islike, prizenum: item.prizenum })
    },
    follow(): void {
      if (requireLogin()) void follow()
    },
    /** Answers whether it is gone. */
    async remove(): Promise<boolean> {
      // The post itself isn't cleared here; the caller learns from the answer that it is gone.
      const isGone = await removeAfterAsking('删除帖子', '确定删除该帖子？', () => forumApi.deletePostItem('post', id))
      if (isGone) toast('已删除')
      return isGone
    },
    report(type: ReportCategory, reason: string): void {
      if (!post.value) return
      const { uid, posttitle } = post.value
      // A title of 20 characters stays whole; one of 21 is cut to 20 and gets the ellipsis.
      const title = posttitle.length > longestReported ? `${posttitle.slice(0, longestReported)}…` : posttitle
      void reportUser(uid, type, `[贴吧帖子#${id}《${title}》] ${reason}`)
    },
    share(): void {
      const { posttitle, content = '', images = [] } = post.value ?? {}
      // A post without a title is shared under the first 40 characters of its content, and under a
      // plain word when that is empty too.
      const card = { kind: 'post' as const, id, title: posttitle || content.slice(0, longestShared) || '帖子', image: images[0] ?? '' }
      shareSheet.shareWithFallback({ type: 'index_vsko', ...(post.value && { postid: id }) }, { title: `${appDisplayName} · 贴吧` }, post.value && id ? { card } : {})
    },
  })
}
