import { resolveMediaUrl, upgradeToHttps } from './media-url'

/** Part of the script, since it stands for pictures that didn't come; no SVG, which takes a browser ten times as long. */
export { default as defaultAvatarDataUri } from '../../../public/static/brand/nobody.png?inline'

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
