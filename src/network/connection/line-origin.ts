import { pageOrigin } from '@/kit/device'
import { isPlainHost } from '@/utils/web/own-host'
import type { Line } from './server-lines'

export interface OriginOptions {
  /** "" chooses by the page and the host. */
  wsProtocol: 'ws' | 'wss' | ''
  native: boolean
}

/** Where to reach a game server. */
export function lineOrigin({ host, port }: Line, { wsProtocol, native }: OriginOptions, page = pageOrigin): string {
  const secure = wsProtocol ? wsProtocol === 'wss' : (native && !page) || page.startsWith('https:') || !isPlainHost(host, page)
  return `${secure ? 'https' : 'http'}://${host}:${port}`
}
