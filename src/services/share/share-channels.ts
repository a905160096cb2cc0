/*
 * Lists the share channels and decides what each one does in the place where the app runs. The
 * environment is found first, then resolveShareChannel turns channel, environment and share info
 * into a plain ShareAction. Nothing is opened or copied here: the action is data for
 * runShareAction, so the decision can be tested by itself.
 */
import { device, pageOrigin } from '@/kit/device'
import { canShare } from '@/kit/share'
import { clientConfig } from '@/utils/client-config'
import { appDisplayName } from '@/utils/product'
import type { ShownShare } from './share-info'

export interface ShareChannel {
  key: 'dm' | 'copy' | 'wx-session' | 'wx-timeline' | 'qq' | 'qzone'
  name: string
  icon: string
  /** Of another app. */
  color?: string
}

const wechat = 'var(--mn-wechat)'

export const shareChannels: readonly ShareChannel[] = [
  { key: 'dm', name: '私信', icon: 'icon-message-circle' },
  { key: 'copy', name: '复制链接', icon: 'icon-link' },
  { key: 'wx-session', name: '微信好友', icon: 'icon-brand-wechat', color: wechat },
  { key: 'wx-timeline', name: '朋友圈', icon: 'icon-aperture', color: wechat },
  { key: 'qq', name: 'QQ好友', icon: 'icon-brand-qq', color: 'var(--mn-qq)' },
  { key: 'qzone', name: 'QQ空间', icon: 'icon-star-f', color: 'var(--mn-qzone)' },
]

/** Where the app runs: a shell that shares by itself, WeChat's own browser, any other one. */
export type ShareEnvironment = 'native' | 'wechat' | 'browser'

export function getShareEnvironment(): ShareEnvironment {
  // Asked before the user agent, so a shell that can share counts as native whatever its user
  // agent says.
  if (canShare()) return 'native'
  return /MicroMessenger/i.test(device.userAgent) ? 'wechat' : 'browser'
}

export type WechatScene = 'wx-session' | 'wx-timeline'

export type ShareAction =
  | { type: 'no-link' | 'copy' | 'qr' }
  | { type: 'native'; provider: 'weixin' | 'qq'; scene: 'WXSceneSession' | 'WXSceneTimeline' | '' }
  | { type: 'open-url'; url: string }
  /** WeChat's browser shares by its own menu alone. */
  | { type: 'wx-guide'; scene: WechatScene }

/** What a tap on the channel does. */
export function resolveShareChannel(
  key: Exclude<ShareChannel['key'], 'dm'>, environment: ShareEnvironment, info: ShownShare | null, addresses = clientConfig,
): ShareAction {
  // Must come before the link check: the guide has to appear even while info is null or has no
  // link.
  if (environment === 'wechat' && (key === 'wx-session' || key === 'wx-timeline')) return { type: 'wx-guide', scene: key }
  if (!info?.link) return { type: 'no-link' }
  const isNative = environment === 'native'
  switch (key) {
    case 'copy':
      return { type: 'copy' }
    case 'wx-session':
    case 'wx-timeline':
      // Outside the native shell there is no call into WeChat, so both of its channels fall back
      // to the QR code.
      return isNative ? { type: 'native', provider: 'weixin', scene: key === 'wx-session' ? 'WXSceneSession' : 'WXSceneTimeline' } : { type: 'qr' }
    case 'qq':
      if (isNative) return { type: 'native', provider: 'qq', scene: '' }
      return openOrCopy(addresses.qqShareUrl, info)
    // Has no native branch: even in the shell it opens the web address, or copies when there is
    // none.
    case 'qzone':
      return openOrCopy(addresses.qzoneShareUrl, info)
  }
}

/** A build without the address has the link to offer. */
function openOrCopy(address: string, info: ShownShare): ShareAction {
  return address ? { type: 'open-url', url: qqShareUrl(address, info) } : { type: 'copy' }
}

function qqShareUrl(address: string, { link, title, desc, image }: ShownShare): string {
  // A path such as /static/brand/share.png means nothing to another site, so it gets the page's
  // origin in front.
  const picture = image.startsWith('/') ? pageOrigin + image : image
  const fields = { url: link, title, summary: desc || title, pics: picture, site: appDisplayName }
  // Encoding the values keeps a title like "将军 & 抽车" whole: its & becomes %26 instead of starting
  // a new parameter.
  return `${address}?${Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')}`
}
