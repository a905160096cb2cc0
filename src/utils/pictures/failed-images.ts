import { reactive } from 'vue'
import { defaultAvatarDataUri } from './avatar'

const failedImageTtlMs = 180_000
const most = 500

/** Addresses that failed to load, with the time: views don't ask for them again for a while. */
export const failedImages = reactive(new Map<string, number>())

export function liveImageUrl(url: unknown): string {
  const address = typeof url === 'string' ? url.trim() : ''
  return address === '' || hasFailed(address) ? '' : address
}

export function liveImageUrls(list: unknown): string[] {
  return Array.isArray(list) ? list.map(liveImageUrl).filter(Boolean) : []
}

export function avatarOrFallback(url: unknown, fallback = defaultAvatarDataUri): string {
  return liveImageUrl(url) || fallback
}

/** For an image's load error. */
export function rememberFailedImage(url: unknown): void {
  const address = typeof url === 'string' ? url.trim() : ''
  if (address === '' || address.startsWith('data:') || hasFailed(address)) return
  if (!failedImages.has(address) && failedImages.size >= most) makeRoom()
  failedImages.delete(address)
  failedImages.set(address, Date.now())
}

export function clearFailedImages(): void {
  failedImages.clear()
}

function hasFailed(address: string): boolean {
  const age = Date.now() - (failedImages.get(address) ?? -Infinity)
  return age >= 0 && age < failedImageTtlMs
}

function makeRoom(): void {
  const now = Date.now()
  for (const [address, time] of failedImages) if (now - time > failedImageTtlMs) failedImages.delete(address)
  for (const address of failedImages.keys()) {
    if (failedImages.size < most) break
    failedImages.delete(address)
  }
}

/** When the line is back: those that failed in a tunnel would stay away for as long as their page lives. */
export function renewFailedImages(): void {
  clearFailedImages()
  for (const image of document.images) if (image.complete && image.naturalWidth === 0 && image.src) image.src = image.getAttribute('src') ?? ''
}
