import { resolveMediaUrl, upgradeToHttps } from './media-url'

const picture =
  '<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 64 64">' +
  '<rect width="64" height="64" rx="8" fill="#b9a081"/>' +
  '<g fill="#6f5639"><circle cx="32" cy="25" r="11"/><path d="M15 55a17 15 0 0 1 34 0z"/></g></svg>'

export const defaultAvatarDataUri = `data:image/svg+xml,${encodeURIComponent(picture)}`

/** "" for addresses that stand for "no avatar", so that callers show the default one. */
export function sanitizeAvatarUrl(url: unknown): string {
  const text = String(url ?? '').trim()
  if (['', 'null', 'undefined'].includes(text) || text.endsWith('/null') || /^\d+$/.test(text)) return ''
  const path = text.replace(/^(https?:\/\/[^/]*)?\//, '')
  return /^images\/(rorazuv_iverad\/|\d+\/\d{4}\/\d{2}\/)/.test(path) ? '' : text
}

/** "" for an avatar that is none. */
export function profileAvatar(value: unknown): string {
  return sanitizeAvatarUrl(upgradeToHttps(resolveMediaUrl(sanitizeAvatarUrl(value))))
}
