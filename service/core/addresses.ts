import type { Settings } from '../settings'

const loopback = /^(127\.0\.0\.1|localhost)(?=:|$)/

/** The service as the asking app reaches it: every host and port that leads here works. */
export function serviceAddress({ publicUrl, host, port }: Settings, hostHeader: string | undefined): string {
  if (publicUrl) return publicUrl
  const named = hostHeader && /^([\w.-]+|\[[\da-f:.]+\])(:\d+)?$/i.test(hostHeader) ? hostHeader : `${host}:${port}`
  return `http://${named}`
}

/** Of something that this service keeps, for an app that reaches it there; other addresses are whole already. */
export function wholeAddress(path: string, address: string): string {
  return path.startsWith('/') ? address + path : path
}

/** The game server's lines. This machine has two names, so that switching the line works with one process. */
export function serverLines(settings: Settings, address: string): string {
  if (settings.lines) return settings.lines
  const url = new URL(address)
  const port = url.port || (url.protocol === 'https:' ? '443' : '80')
  const hosts = loopback.test(url.hostname) ? ['127.0.0.1', 'localhost'] : [url.hostname]
  return hosts.map((host) => `${host}:${port}`).join(',')
}

/** Nobody but the user himself reaches this service: what he would get on his phone may stand on its screen. */
export function isPrivate({ dev, host }: Settings): boolean {
  return dev || isLocal(host)
}

/** Only this machine hears what listens there. */
export function isLocal(host: string): boolean {
  return ['127.0.0.1', '::1', 'localhost'].includes(host)
}
