import { isPlainObject } from '@/core/json'
import { stored } from '@/utils/stored'

/** How long the socket may stay open behind other apps, as the service wants it; 0 is for ever. */
export const backgroundLimitMs = stored('wsBackgroundPolicy', {
  read(policy) {
    const ms = isPlainObject(policy) ? Number(policy.disconnectMs) : 0
    return Number.isFinite(ms) && ms > 0 ? ms : 0
  },
  write: (disconnectMs) => ({ disconnectMs }),
})
