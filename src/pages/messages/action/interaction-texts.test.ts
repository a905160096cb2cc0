/*
 * Runs each kind of interaction through both text functions, including the cases where there is
 * nothing to quote. The facts are laid over blank fields, so each case names only what matters to
 * it.
 */
import { expect, it } from 'vitest'
import { actionText, quoteText } from './interaction-texts'

it.each([
  ['prize', { type: 1, comment_type: 'comment', content: '妙手' }, '赞了你的评论', '我：妙手'],
  ['prize', { type: 2, comment_type: 'reply' }, '赞了你的回复', ''],
  ['comment', { type: 2, comment_type: 'comment', content: '好棋' }, '评论了你的棋谱', ''],
  ['comment', { type: 1, comment_type: 'reply', content: '同意', p_content: '先手更好' }, '回复了你的评论', '我：先手更好'],
  ['collect', { type: 1 }, '收藏了你的课程', ''],
] as const)('tells of a %s', (kind, facts, action, quote) => {
  const row = { comment_type: '', content: '', p_content: '', ...facts }
  expect([actionText(kind, row), quoteText(kind, row, '我')]).toEqual([action, quote])
})
