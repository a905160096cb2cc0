import { device } from '@/kit/device'
import { readItem, writeItem } from '@/kit/storage'

const deviceUuidKey = 'velk_device_uuid'

/** What a guest account hangs on: the phone's own id, else one that is made once and kept. */
export function getDeviceId(): string {
  const known = device.id || readItem(deviceUuidKey)
  if (known) return String(known)
  const made = makeWebDeviceId()
  writeItem(deviceUuidKey, made)
  return made
}

/** Whoever knows it is the guest, so it can't be guessed. */
export function makeWebDeviceId(): string {
  const random = crypto.getRandomValues(new Uint8Array(16))
  return `h5-${Date.now().toString(36)}-${[...random].map((byte) => byte.toString(16).padStart(2, '0')).join('')}`
}
