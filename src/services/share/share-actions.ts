/*
 * Carries out a share action that was already resolved: it copies the link, opens a web address or
 * calls the system's share function. The result tells the caller whether it worked and which
 * overlay, if any, should follow. Failures end in a toast and ok: false.
 */
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import { systemShare } from '@/kit/share'
import { errorText } from '@/network/connection/net-log'
import { openExternalUrl } from '@/utils/web/external-url'
import type { ShareAction, WechatScene } from './share-channels'
import type { ShownShare } from './share-info'

/** What then shows in place of the sheet. */
export type ShareOverlay = 'qr' | WechatScene

interface ShareOutcome {
  ok: boolean
  overlay?: ShareOverlay
}

/** The user hears how it went. */
export async function runShareAction(action: ShareAction, info: ShownShare | null): Promise<ShareOutcome> {
  // Stands before the check of info, because the guide needs no link and works with null too.
  if (action.type === 'wx-guide') return { ok: true, overlay: action.scene }
  if (!info || action.type === 'no-link') {
    toast('分享链接暂不可用')
    return { ok: false }
  }
  switch (action.type) {
    case 'copy':
      return { ok: await copyLink(info, '分享链接已复制，可粘贴到微信/QQ 发送') }
    case 'qr':
      await copyLink(info, '链接已复制，也可微信扫码打开后转发')
      // The QR code can still be scanned when copying failed, so the result of the copy doesn't
      // count here.
      return { ok: true, overlay: 'qr' }
    case 'open-url':
      if (await openExternalUrl(action.url)) return { ok: true }
      await copyLink(info, '无法打开分享页，链接已复制')
      // The copied link is a consolation; ok stays false, which keeps the share sheet open for
      // another try.
      return { ok: false }
    case 'native':
      return { ok: await nativeShare(action, info) }
  }
}

async function copyLink({ link }: ShownShare, done: string): Promise<boolean> {
  const copied = await copyText(link)
  toast(copied ? done : '复制失败')
  return copied
}

async function nativeShare({ provider, scene }: Extract<ShareAction, { type: 'native' }>, info: ShownShare): Promise<boolean> {
  const { link, title, desc, image } = info
  try {
    await systemShare({ provider, scene, href: link, title, summary: desc || title, imageUrl: image })
    return true
  } catch (error) {
    // The error's text is all there is to tell a missing app from a cancelled share.
    const isMissing = /not.*install|未安装/i.test(errorText(error))
    toast(isMissing ? `未安装${provider === 'qq' ? ' QQ ' : '微信'}客户端` : '分享取消或失败')
    return false
  }
}
