import { queueModal } from '@/utils/modal-queue'

/** False: the user leaves the page, which has nothing to show. */
export function confirmLoadRetry(what: string): Promise<boolean> {
  return queueModal({ title: '加载失败', content: `网络不太稳定，${what}没有加载出来，请重试`, confirmText: '重试', cancelText: '返回' })
}
