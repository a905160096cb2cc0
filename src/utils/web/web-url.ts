import { pageOrigin } from '@/kit/device'

/** "a.example,b.example", set by the build: the sites of the service. */
const configured: string = import.meta.env.VITE_WEB_HOSTS ?? ''

const webShellAllowedHosts: readonly string[] = [
  ...configured.split(','),
  pageOrigin && new URL(pageOrigin).hostname,
].map((host) => host.trim().toLowerCase()).filter(Boolean)

/** Whether the app shows the address inside itself: on an allowed host or below one. */
export function isAllowedWebUrl(value: unknown, hosts = webShellAllowedHosts): boolean {
  const host = typeof value === 'string' ? hostOf(value.trim()) : ''
  return host !== '' && hosts.some((allowed) => host === allowed || host.endsWith(`.${allowed}`))
}

/** "" unless the address is written out in the one way that every reader understands alike. */
function hostOf(address: string): string {
  if (!/^https?:\/\/[^/?#\\[]+([/?#]|$)/i.test(address)) return ''
  try {
    return new URL(address).hostname
  } catch {
    return ''
  }
}
