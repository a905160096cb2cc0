import { pageOrigin, remoteService } from '@/kit/device'

const env = import.meta.env

/**
 * Fixed when the app is built. The addresses are paths on the origin that served the page unless the build sets others,
 * so that the app works behind every host and port. A phone's app puts `VITE_SERVICE` before them.
 */
export const clientConfig = {
  isDev: env.DEV === true,
  discoverUrl: text(env.VITE_DISCOVER_URL, `${remoteService}/discover`),
  recognizeApiBase: text(env.VITE_RECOGNIZE_URL, `${remoteService}/ocr`),
  recognizeApiBaseFallback: text(env.VITE_RECOGNIZE_FALLBACK_URL, `${remoteService}/ocr2`),
  trackReportUrl: text(env.VITE_TRACK_URL, `${remoteService}/track`),
  appUpdateUrl: text(env.VITE_UPDATE_URL, `${remoteService}/update?i=23`),
  /** Where packages of the app may come from, and who has signed its code: a P-256 key, its SPKI form as base64. */
  updateHost: text(env.VITE_UPDATE_HOST, ''),
  updatePublicKey: text(env.VITE_UPDATE_KEY, ''),
  appStoreHost: text(env.VITE_APP_STORE_HOST, 'apps.apple.com'),
  /** Ends in "/". Pictures are shown by their full address. */
  mediaUrl: text(env.VITE_MEDIA_URL, `${pageOrigin}/`),
  /** Lines that replace those of the service: "host:port,host:port". */
  devWsOverride: text(env.VITE_WS_OVERRIDE, ''),
  /** Key and salt of the request signature: the service has the same. They prove no identity. */
  appKey: text(env.VITE_APP_KEY, 'abcdefghijklmn'),
  signSalt: text(env.VITE_SIGN_SALT, 'saltsaltsalt123'),
  /** Web pages that take what is shared to a friend, or to everybody. */
  qqShareUrl: text(env.VITE_QQ_SHARE_URL, ''),
  qzoneShareUrl: text(env.VITE_QZONE_SHARE_URL, ''),
  /** "a.example,b.example": chats and groups there are linked without encryption, and answer with it. */
  qqLinkHosts: text(env.VITE_QQ_LINK_HOSTS, ''),
}

export type ClientConfig = typeof clientConfig

function text(value: unknown, fallback: string): string {
  return typeof value === 'string' ? value : fallback
}
