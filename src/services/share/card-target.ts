import { resolveShareCardPath, type ShareCard } from '@/core/protocol/share-card'
import { toast } from '@/kit/dialogs'
import { relaunch, switchTab } from '@/kit/pages'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { navigatePage } from '@/utils/navigation'
import { homeRoute } from '@/utils/product'
import { isAllowedWebUrl } from '@/utils/web/web-url'

/** Opens what a card in a chat points to. */
export async function openShareCardTarget(card: ShareCard): Promise<void> {
  const path = resolveShareCardPath(card)
  if (path === homeRoute) await switchTab(path).catch(() => relaunch(path))
  else if (path && card.kind === 'room') await openRoomPage(path)
  else if (path) await navigatePage(path, '页面暂不可用')
  // A kind that only newer apps know may still have a page on the web.
  else if (isAllowedWebUrl(card.link)) await navigatePage(`/pages/common/web-shell?url=${encodeURIComponent(card.link)}`)
  else toast('请升级 App 后查看')
}
