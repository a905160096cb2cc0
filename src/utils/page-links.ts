import type { Agreement } from '@/core/protocol/texts'

export function agreementPage(name: Agreement): string {
  return `/pages/common/agreement?type=${name}`
}

/** Parts of the user's settings: what others read of him, and switches. */
export type SettingsPart = 'info' | 'privacy' | 'chess' | 'lesson' | 'push'

export function settingsPage(part: SettingsPart): string {
  return `/pages/mine/profile-edit?type=${part}`
}
