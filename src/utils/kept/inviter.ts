import { inviterOf } from '@/core/protocol/share-card'
import { stored } from '@/utils/stored'

const inviter = stored('velk_inviter', { read: (value) => String(value ?? '') })

/** Whose invitation was opened last on this device, "" for nobody's: accounts that are opened from now on count as his friends. */
export function storedInviter(): string {
  return inviter.read()
}

export function rememberInviter(query: Readonly<Record<string, string>>): void {
  const uid = inviterOf(query)
  if (uid) inviter.write(uid)
}
