import { isOpenPage, type Page } from '@/kit/pages'
import { subscribeLineBack, tellLostLine } from '@/utils/line-back'
import { queueModal } from '@/utils/modal-queue'
import { isTopPage, navigateBackOrHome } from '@/utils/navigation'

/** Nothing came to show: the user tries again, or leaves the page. When the line is back nobody is asked. */
export async function retryOrLeave(page: Page, what: string, load: () => Promise<void>): Promise<void> {
  if (!isOpenPage(page)) return
  const content = `网络不太稳定，${what}没有加载出来，请重试`
  const back = new AbortController()
  const stopListening = subscribeLineBack(() => back.abort())
  const isWanted = await queueModal({ title: '加载失败', content, confirmText: '重试', cancelText: '返回', signal: back.signal })
  stopListening()
  if (!isOpenPage(page)) return
  if (isWanted) tellLostLine()
  if (isWanted || back.signal.aborted) await load()
  else if (isTopPage(page)) await navigateBackOrHome()
}
