/*
 * Loads the help text for the kind of tutor, strips its HTML and shows it in a queued modal, or a
 * toast when nothing is left.
 */
import { toast } from '@/kit/dialogs'
import { queueModal } from '@/utils/modal-queue'
import { computerApi } from '@/wiring'
import type { TutorSource } from './tutor'

const texts = { user_s: 'info_user', player: 'info_player', user_AI: 'info_ai', players: 'info_user' } as const

export async function showTutorHelp({ cateType }: TutorSource): Promise<void> {
  const html = await computerApi.loadTutorHelp(texts[cateType])
  // Line breaks are converted first, since the second replacement drops every remaining tag.
  const content = html.replace(/\s*<br\s*\/?>\s*/gi, '\n').replace(/<[^>]*>/g, '').trim()
  if (content) await queueModal({ title: '说明', content, showCancel: false, confirmText: '我知道了', contentAlign: 'justify' })
  else toast('暂无说明')
}
