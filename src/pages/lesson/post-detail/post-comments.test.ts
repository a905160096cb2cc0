/*
 * Sends the same comment twice through the real forum API wrapper, with a pretend service
 * underneath that stores a comment and then throws, as when an answer gets lost. A refresh between
 * the two sends brings the stored comment into the list, so the second send has to recognise it.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { createForumApi } from '@/network/talk/forum-api'
import { followPosts } from '../forum/post-changed'
import { usePostComments } from './post-comments'

/** What the service has. */
const comments = vi.hoisted((): object[] => [])
let losesAnswer = false
vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))
vi.mock('@/wiring', () => ({ requireLogin: () => true }))
vi.mock('@/page-services', () => ({
  forumApi: createForumApi({
    async callApi(_: string, op: string) {
      // A second send stores nothing more and is answered with the record already there, so it
      // carries the same id.
      if (op === 'comment_add' && !comments.length) comments.push({ id: 9, content: '沙发' })
      if (losesAnswer) throw new Error('timeout')
      return { errno: 0, message: '', data: op === 'comment_add' ? comments[0] : comments }
    },
  }),
}))

it('shows a comment once that had come although its answer got lost', async () => {
  const counts: unknown[] = []
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const talk = scope.run(() => {
    followPosts(({ replynum }) => counts.push(replynum))
    return usePostComments({ id: '1', loadPost: async () => true, count: () => 1, onSaid: () => {} })
  })!
  const send = (loses: boolean) => {
    losesAnswer = loses
    return talk.draft.send()
  }
  talk.draft.text = '沙发'
  await send(true)
  losesAnswer = false
  await talk.list.refresh()
  await send(false)
  // The count stays untold: the comment had come with the refresh, and the second send added none.
  expect([talk.list.list.map(({ id }) => id), talk.draft.text, counts]).toEqual([['9'], '', []])
})
