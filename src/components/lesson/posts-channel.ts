import { toast } from '@/kit/dialogs'
import { onPage, usePage } from '@/kit/pages'
import { resolveMarketType } from '@/network/connection/stored-config'
import { leaveSoon } from '@/utils/navigation'

/** Stores for school devices, where nobody may post. */
const storesWithoutPosts = ['eebbk', 'xfyun']

export function isPostsBlockedChannel(): boolean {
  return storesWithoutPosts.includes(resolveMarketType('android'))
}

/** For every page of the forum: whoever gets there by a card or an address is sent back. */
export function usePostsChannelGuard(): void {
  const page = usePage()
  onPage({
    onLoad() {
      if (!isPostsBlockedChannel()) return
      toast('当前设备暂不支持该功能')
      void leaveSoon(page)
    },
  })
}
