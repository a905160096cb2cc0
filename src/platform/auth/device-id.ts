import { device } from '@/kit/device'
import { randomText } from '@/utils/random-text'
import { stored } from '@/utils/stored'

const deviceUuid = stored('velk_device_uuid', { read: (value) => String(value ?? '') })

/** What a guest account hangs on: the phone's own id, else one that is made once and kept. */
export function getDeviceId(): string {
  const known = device.id || deviceUuid.read()
  if (known) return known
  const made = makeWebDeviceId()
  deviceUuid.write(made)
  return made
}

/** Whoever knows it is the guest, so it can't be guessed. */
function makeWebDeviceId(): string {
  return `h5-${Date.now().toString(36)}-${randomText(8)}${randomText(8)}`
}

/** The id under which an earlier installation had its guest, "" without one. */
export function getLegacyDeviceId(): string {
  return device.legacyId
}
