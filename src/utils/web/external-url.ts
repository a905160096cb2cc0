import { openOutside } from '@/kit/outside'
import { clientConfig } from '@/utils/client-config'

const qqLinkHosts = clientConfig.qqLinkHosts.split(',').map((host) => host.trim().toLowerCase()).filter(Boolean)

/** Web pages, and the stores of phones. */
const externalUrlSchemes = ['https:', 'itms-apps:', 'market:', 'appmarket:']

/** Opens an address outside of the app; false when it is none of those that may be opened, or nothing opens it. */
export async function openExternalUrl(url: unknown, hosts = qqLinkHosts): Promise<boolean> {
  const address = allowedAddress(url, hosts)
  return address !== '' && openOutside(address)
}

/** "" for everything else than a plain host with a path. */
export function allowedAddress(url: unknown, hosts = qqLinkHosts): string {
  const text = String(url ?? '').trim()
  const host = /^http:\/\/([^/?#:]+)(?=[:/?#]|$)/i.exec(text)?.[1]
  const known = host !== undefined && hosts.includes(host.toLowerCase())
  const address = known ? `https://${host.toLowerCase()}${text.slice('http://'.length + host.length)}` : text
  const [, scheme = '', authority = ''] = /^([a-z][a-z\d+.-]*:)\/\/([^/?#]+)/i.exec(address) ?? []
  const [, port] = /^[^@[\]:]+(?::(\d+))?$/.exec(authority) ?? ['', '0']
  const isPort = port === undefined || (Number(port) >= 1 && Number(port) <= 65535)
  return externalUrlSchemes.includes(scheme.toLowerCase()) && isPort && !/[\s\\]/.test(address) ? address : ''
}
