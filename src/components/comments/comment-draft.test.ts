/*
 * Checks that `useCommentDraft` keeps its words through failures and across a reopened field.
 * Posting and toasts are mocked, so the tests see exactly what would be sent and said.
 */
import { expect, it, vi } from 'vitest'
import type { NewComment } from '@/core/protocol/comments'
import { writeItem } from '@/kit/storage'
import { useCommentDraft } from './comment-draft'

const { toast, postComment } = vi.hoisted(() => ({ toast: vi.fn(), postComment: vi.fn<(comment: NewComment) => Promise<unknown>>() }))
vi.mock('@/kit/dialogs', () => ({ toast }))
vi.mock('@/page-services', () => ({ commentApi: { postComment } }))

it('keeps what was said until it has arrived, and sends the same words as the same comment', async () => {
  const onPosted = vi.fn()
  const draft = useCommentDraft({
    field: '5',
    // Echoes the answered comment into the place, so `commentId` shows whom each attempt was meant
    // for.
    place: (answered) => ({ id: 5, type: 2, commentType: answered ? 'reply' : 'comment', ...(answered && { commentId: answered.id }) }),
    failure: '操作失败',
    onPosted,
  })
  draft.text = ' 好棋 '
  draft.answer({ id: '7', nickname: '' })
  // The first attempt throws and the second is refused with a message; neither may clear the field
  // or call `onPosted`.
  postComment.mockRejectedValueOnce(new Error('timeout')).mockResolvedValueOnce({ errno: 40000, message: '含有违规词语' })
  for (let time = 0; time < 2; time++) await draft.send()
  // The field keeps its spaces, as only the content sent is trimmed, and an empty nickname has
  // become '棋友'.
  expect([draft.text, draft.answered, onPosted.mock.calls]).toEqual([' 好棋 ', { id: '7', nickname: '棋友' }, []])

  postComment.mockImplementationOnce(async () => {
    // This second `send` returns at once because `sending` is set, so `postComment` is called
    // three times in all and not four.
    void draft.send()
    draft.text = '还有一句'
    return { errno: 0, message: '' }
  })
  await draft.send()
  // Words typed while the post was under way differ from those sent and stay, whereas the
  // unchanged answer is cleared.
  expect([draft.text, draft.answered, draft.sending]).toEqual(['还有一句', null, false])
  expect(toast.mock.calls.flat()).toEqual(['请求超时，请重试', '含有违规词语', '回复成功'])
  const sent = postComment.mock.calls.map(([comment]) => comment)
  // Comparing with `sent[0]` covers `sendid` too: a retry of the same words carries the same id.
  expect(sent).toEqual(Array.from({ length: 3 }, () => ({ ...sent[0], content: '好棋', commentId: '7' })))

  postComment.mockResolvedValueOnce({ errno: 0, message: '' })
  await draft.send()
  // Once a comment has arrived, the next one gets a new id.
  expect(postComment.mock.lastCall?.[0].sendid).not.toBe(sent[0]?.sendid)
})

it('brings a half-typed answer back as an answer, and nothing that was begun anew', () => {
  writeItem('userinfo', { uid: 7 })
  const open = () => useCommentDraft({ field: '6', place: () => null, failure: '', onPosted: () => {} })
  const first = open()
  first.answer({ id: '7', nickname: '小满' })
  first.text = '我也'
  const again = open()
  expect([again.text, again.answered]).toEqual(['我也', { id: '7', nickname: '小满' }])
  // Only the text is emptied here; the stored answer is cleared when the field is next opened
  // without text.
  again.text = ''
  const anew = open()
  expect(anew.answered).toBeNull()
  anew.text = '好棋'
  // Text alone doesn't bring the old answer back, since opening the empty field had already erased
  // it.
  expect(open().answered).toBeNull()
})
