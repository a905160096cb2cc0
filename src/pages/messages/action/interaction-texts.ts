/*
 * Turns an interaction row into two lines: what somebody did, and the user's own words it was
 * about. Each line has a table with one function per kind, so a new kind has to be given an entry
 * in both.
 */
import { commentedThings } from '@/components/comments/commented-things'
import type { InteractionKind } from '@/core/protocol/chat'
import type { normalizeInteractionRow } from '@/network/talk/message-rows'

type Interaction = Pick<ReturnType<typeof normalizeInteractionRow>, 'type' | 'comment_type' | 'content' | 'p_content'>

export const interactionTitles: Readonly<Record<InteractionKind, string>> = { prize: '赞', comment: '评论', collect: '收藏' }

const actions: Readonly<Record<InteractionKind, (row: Interaction) => string>> = {
  prize: ({ comment_type }) => `赞了你的${comment_type === 'comment' ? '评论' : '回复'}`,
  // For a reply the type isn't looked at, since the answer went to a comment and not to the thing
  // itself.
  comment: ({ type, comment_type }) => (comment_type === 'reply' ? '回复了你的评论' : `评论了你的${commentedThings[type].name}`),
  collect: ({ type }) => `收藏了你的${commentedThings[type].name}`,
}

/** What somebody has done, under his name. */
export function actionText(kind: InteractionKind, row: Interaction): string {
  return actions[kind](row)
}

const quotes: Readonly<Record<InteractionKind, (row: Interaction) => string>> = {
  prize: ({ content }) => content,
  // In a reply, content is the other person's text and p_content the user's comment it answers.
  comment: ({ comment_type, p_content }) => (comment_type === 'reply' ? p_content : ''),
  collect: () => '',
}

/** The user's own words that it is about, "" without any. */
export function quoteText(kind: InteractionKind, row: Interaction, ownName: string): string {
  const words = quotes[kind](row)
  // Empty words come back as they are, so no lone name with a colon is shown.
  return words && `${ownName}：${words}`
}
