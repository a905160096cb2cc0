import { record, textOf } from '@/core/json'
import type { ShareInfo } from '@/core/protocol/chat'
import { routeGetShare } from '@/core/protocol/routes'
import { normalizeShareCard, shareCardTarget, type ShareCard, type ShareCardParts, type SharePayload } from '@/core/protocol/share-card'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { appDisplayName } from '@/utils/product'

export const defaultShareImage = '/static/brand/share.png'
export const lessonShareImage = '/static/brand/share-lesson.png'

/** What leaves the app. Without a link it can only be sent to friends. */
export type ShownShare = Required<ShareInfo>

/** A page's own words, for want of better ones. */
export type ShareFallback = Partial<Omit<ShownShare, 'link'>>

/** Where a page knows more of the card than the service. */
export type CardOverrides = Partial<Omit<ShareCardParts, 'link'>>

interface FetchOptions {
  sendMessage: SendMessage
  ensureConnected(): Promise<void>
}

export type FetchShareInfo = (payload: SharePayload, fallback?: ShareFallback) => Promise<ShownShare | null>

/** Asks the service what to say of something; null when neither it nor the page knows. */
export function createFetchShareInfo({ sendMessage, ensureConnected }: FetchOptions): FetchShareInfo {
  return async (payload, fallback = {}) => {
    const asked = await ensureConnected()
      .then(() => sendMessage(routeGetShare, { ...payload, platform: 'APP' }))
      .then((reply) => dataOf(reply).shareInfo, () => undefined)
    if (!asked && !fallback.title && !fallback.image) return null
    const info = record<ShareInfo>(asked)
    return {
      title: textOf(info.title ?? fallback.title ?? appDisplayName).trim(),
      desc: textOf(info.desc ?? fallback.desc).trim(),
      link: textOf(info.link).trim().replaceAll(' ', '%20'),
      image: imageOf(payload, [info.image, fallback.image]),
    }
  }
}

function imageOf({ type }: SharePayload, known: unknown[]): string {
  if (type === 'lesson' || type === 'teacher') return lessonShareImage
  return known.map((image) => textOf(image).trim()).find(Boolean) ?? defaultShareImage
}

/** What friends get: the page's words first, then the service's. */
export function buildShareCard(payload: SharePayload, info: ShownShare | null, overrides: CardOverrides = {}): ShareCard {
  const target = shareCardTarget(payload)
  const kind = overrides.kind ?? target.kind
  const extra = overrides.extra ?? (kind === target.kind ? target.extra : undefined)
  return normalizeShareCard({
    kind,
    id: overrides.id ?? (kind === target.kind ? target.id : ''),
    title: overrides.title || info?.title,
    desc: overrides.desc ?? info?.desc,
    image: overrides.image || info?.image,
    link: info?.link,
    ...(extra && { extra }),
  })
}
