import { native } from './native'

export interface SystemShare {
  provider: 'weixin' | 'qq'
  /** Of WeChat: to somebody, or to everybody. */
  scene: 'WXSceneSession' | 'WXSceneTimeline' | ''
  href: string
  title: string
  summary: string
  imageUrl: string
}

declare module './native' {
  interface Plugins {
    Share: {
      /** Rejects with the reason, in the platform's words. */
      share(page: SystemShare): Promise<void>
    }
  }
}

export const canShare = () => native('Share') !== null

/** Hands a web page to another app of the phone. */
export async function systemShare(page: SystemShare): Promise<void> {
  const plugin = native('Share')
  if (!plugin) throw new Error('share is not available')
  await plugin.share(page)
}
