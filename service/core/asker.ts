import type { IncomingHttpHeaders } from 'node:http'

export function isThisMachine(address: string | undefined): boolean {
  return /^(::1|(::ffff:)?127\.\d+\.\d+\.\d+)$/.test(address ?? '')
}

/**
 * What tells a visitor from others: his address, or its first half where one household has them all. A proxy on this machine
 * names it last of all that are forwarded.
 */
export function askerOf(remote: string | undefined, headers: IncomingHttpHeaders): string {
  const forwarded = isThisMachine(remote) ? String(headers['x-forwarded-for'] ?? '').split(',').at(-1)?.trim() : ''
  const address = (forwarded || remote || '').replace(/^::ffff:(?=\d+\.)/, '')
  if (!address.includes(':')) return address
  const groups = address.split('::')[0]?.split(':') ?? []
  return [...groups, '0', '0', '0', '0'].slice(0, 4).join(':')
}
