import { positive, record } from '@/core/json'
import { stored } from '@/utils/stored'

/** How long the socket may stay open behind other apps, as the service wants it; 0 is for ever. */
export const backgroundLimitMs = stored('wsBackgroundPolicy', {
  read: (policy) => positive(record(policy).disconnectMs),
  write: (disconnectMs) => ({ disconnectMs }),
})
