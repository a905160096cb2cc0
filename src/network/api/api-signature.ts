import { md5 } from '@/core/md5'

interface SignConfig {
  appKey: string
  signSalt: string
}

interface SignOptions extends SignConfig {
  /** "" leaves the login item out. */
  loginType: string
  signToken: string
}

/**
 * The address with key, login kind and digest. The digest covers the query items exactly as they stand, sorted as whole
 * texts; the body isn't covered.
 */
export function signApiUrl(url: string, { appKey, signSalt, loginType, signToken }: SignOptions): string {
  if (!url) throw new Error('missing rawUrl')
  if (!appKey.trim() || !signSalt.trim()) throw new Error('missing build settings VITE_APP_KEY and VITE_SIGN_SALT')
  const added = [`appKey=${appKey}`, ...(loginType ? [`login=${loginType}`] : [])]
  const items = [...queryItems(url), ...added].sort(byCodeUnits)
  const sign = md5([...items, signSalt, ...(signToken ? [`token=${signToken}`] : [])].join('&'))
  return `${url}${url.includes('?') ? '&' : '?'}${added.join('&')}&sign=${sign}`
}

/** The address with its tenant set; every "i" item becomes this one. */
export function setTenantParam(url: string, tenant: number): string {
  if (!url || !tenant) return url
  const own = `i=${tenant}`
  if (!url.includes('?')) return `${url}?${own}`
  const items = queryItems(url).map((item) => (item === 'i' || item.startsWith('i=') ? own : item))
  const all = items.includes(own) ? items : [...items, own]
  return `${url.slice(0, url.indexOf('?') + 1)}${all.join('&')}`
}

/** What is undefined stays away, null is sent as empty. */
export function encodeForm(fields: object): string {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value ?? ''))}`)
    .join('&')
}

function queryItems(url: string): string[] {
  const start = url.indexOf('?')
  return start < 0 ? [] : url.slice(start + 1).split('&').filter(Boolean)
}

function byCodeUnits(a: string, b: string): number {
  return a < b ? -1 : Number(a > b)
}
