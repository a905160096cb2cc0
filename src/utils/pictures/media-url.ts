import { clientConfig } from '@/utils/client-config'
import { isPlainHost } from '@/utils/web/own-host'

/** The full address of a picture that the server names by its path alone. */
export function resolveMediaUrl(path: unknown): string {
  const text = String(path ?? '').trim()
  if (text === '' || /^(https?:\/\/|\/static)/i.test(text)) return text
  return clientConfig.mediaUrl + text.replace(/^\/+/, '')
}

/**
 * Of a picture that somebody else names: whatever host he writes, only the service is asked, and nobody else learns who looks
 * at it.
 */
export function ownMediaUrl(address: string): string {
  const [, path] = /^(?:https?:\/\/[^/?#]*)?(\/(?:media|static)(?:\/[\w-][\w.-]*)+)$/i.exec(address) ?? []
  return resolveMediaUrl(path)
}

/** Encrypts what can be: a service in one's own network has no certificate. */
export function upgradeToHttps(url: string): string {
  const host = /^http:\/\/(\[[^\]]*\]|[^/:?#]*)/.exec(url)?.[1]
  return host === undefined || isPlainHost(host) ? url : `https${url.slice('http'.length)}`
}
