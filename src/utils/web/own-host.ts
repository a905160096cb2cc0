import { pageOrigin } from '@/kit/device'

const privateHost = /^(localhost|127\.0\.0\.1|\[::1\]|.*\.local|192\.168\..*|10\..*|172\.(1[6-9]|2\d|3[01])\..*)$/

/** The user's own network, or the host that served the page without encryption: there is no certificate to ask for. */
export function isPlainHost(host: string, page = pageOrigin): boolean {
  return privateHost.test(host) || page.replace(/:\d+$/, '') === `http://${host}`
}
