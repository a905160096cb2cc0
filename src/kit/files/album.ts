import { requestAndroidPermission } from '@/kit/permissions'
import { phone } from '@/kit/phone'

/** Puts a picture where the user finds it; in a browser that is among his downloads. False: he doesn't allow it. */
export async function savePicture(picture: Blob, name: string): Promise<boolean> {
  if ((await requestAndroidPermission(['storage-write'])) === 'denied') return false
  if (phone) return phone.savePicture(picture)
  const link = document.createElement('a')
  Object.assign(link, { href: URL.createObjectURL(picture), download: name })
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return true
}
