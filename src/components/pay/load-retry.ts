import type { Page } from '@/kit/pages'
import { queueModal } from '@/utils/modal-queue'
import { isOpenPage, isTopPage, navigateBackOrHome } from '@/utils/navigation'

/** Nothing came to show: the user tries again, or leaves the page. */
export async function retryOrLeave(page: Page, what: string, load: () => Promise<void>): Promise<void> {
  if (!isOpenPage(page)) return
  const content = `网络不太稳定，${what}没有加载出来，请重试`
  if (await queueModal({ title: '加载失败', content, confirmText: '重试', cancelText: '返回' })) await load()
  else if (isTopPage(page)) await navigateBackOrHome()
}
