import type { InteractionKind } from '@/core/protocol/chat'
import type { normalizeInteractionRow } from '@/network/talk/message-rows'

type Interaction = Pick<ReturnType<typeof normalizeInteractionRow>, 'type' | 'comment_type' | 'content' | 'p_content'>

export const interactionTitles: Readonly<Record<InteractionKind, string>> = { prize: '赞', comment: '评论', collect: '收藏' }

/** What a like, comment or collect is about. */
export function targetName({ type }: Pick<Interaction, 'type'>): string {
  return type === 1 ? '课程' : '棋谱'
}

/** What somebody has done, under his name. */
export function actionText(kind: InteractionKind, row: Interaction): string {
  const isReply = row.comment_type === 'reply'
  if (kind === 'collect') return `收藏了你的${targetName(row)}`
  if (kind === 'prize') return `赞了你的${row.comment_type === 'comment' ? '评论' : '回复'}`
  return isReply ? '回复了你的评论' : `评论了你的${targetName(row)}`
}

/** The user's own words that it is about, "" without any. */
export function quoteText(kind: InteractionKind, row: Interaction, ownName: string): string {
  const words = kind === 'prize' ? row.content : kind === 'comment' && row.comment_type === 'reply' ? row.p_content : ''
  return words && `${ownName}：${words}`
}
