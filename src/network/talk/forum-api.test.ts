/*
 * Checks how forum rows are read and what exactly is sent to the service, with a mocked `callApi`
 * that records each call.
 */
import { expect, it, vi } from 'vitest'
import { createForumApi, normalizePostComment, normalizePostRow, normalizePostTags } from './forum-api'

it('reads whatever rows a service sends', () => {
  // The content is the encoded form of 马. The title ends in a bare %, which can't be decoded, so
  // it stays as it came.
  expect(normalizePostRow({ id: 7, posttitle: '胜率100%', content: '%E9%A9%AC', images: ' a.png, ,b.png ', prizenum: '12', islike: 1 })).toMatchObject({
    id: '7', posttitle: '胜率100%', content: '马', images: ['a.png', 'b.png'], prizenum: 12, islike: 1, position: 0,
  })
  expect(normalizePostRow({ images: [' a.png ', ''], content: '  ', prizenum: 'x', islike: 0 })).toMatchObject({ id: '', images: ['a.png'], content: '', prizenum: 0, islike: 0 })
  expect(normalizePostComment({ id: 1 })).toMatchObject({ replynum: 0, reply: [] })
  // An id of 0 is a real tag; an empty or missing one is not.
  expect(normalizePostTags([{ id: 0, tagname: ' 全部 ' }, { id: '', tagname: '无' }, {}])).toEqual([{ id: '0', tagname: '全部' }])
})

it('sends texts and pictures so that nothing in them is lost, and only what is asked for', async () => {
  const callApi = vi.fn(async (..._call: unknown[]) => ({ errno: 0, message: '', data: [] as unknown }))
  const api = createForumApi({ callApi: callApi as never })
  // Leaves out the first argument, so that the operation and its fields remain.
  const last = () => callApi.mock.lastCall?.slice(1)
  await api.fetchPostPage({ page: -3, tabid: '', tagid: '0' })
  // The tag "0" is a text that isn't empty, so it travels, while the empty tab doesn't.
  expect(last()).toEqual(['tieba_list', { page: 1, tagid: '0' }])
  await api.fetchPostPage({ page: 2, tabid: '3', sortId: 0 })
  // A sort id of 0 must not get lost as if it were missing.
  expect(last()).toEqual(['tieba_list', { page: 2, tabid: '3', sort_id: 0 }])
  await api.addPost({ posttitle: '100%', content: '100%', images: ['data:a', 'data:b'] })
  // The title goes as typed; the content and the joined pictures are encoded, with %7C for the bar
  // between them.
  expect(last()).toEqual(['tieba_add', { posttitle: '100%', content: '100%25', uploadFile: 'data%3Aa%7Cdata%3Ab' }])
  await api.talk.postComment({ commentType: 'reply', id: 5, commentId: '9', replyId: '12', content: '对', uploadFile: 'data:a' })
  // The post's id 5 has no place in an answer, and the picture goes unchanged.
  expect(last()).toEqual(['reply_add', { comment_id: '9', pid: '12', content: '%E5%AF%B9', uploadFile: 'data:a' }])
  // Only true itself says that it is liked.
  callApi.mockResolvedValueOnce({ errno: 0, message: '', data: 1 })
  expect(await api.togglePostLike('post', '5', true)).toMatchObject({ ok: true, liked: false })
  callApi.mockResolvedValueOnce({ errno: 40000, message: '', data: null })
  await expect(api.fetchPostPage({ page: 1 })).rejects.toThrow('帖子加载失败，请重试')
})
