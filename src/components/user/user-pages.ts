import { navigatePage } from '@/utils/navigation'

export const profilePage = '/pages/user/profile'
export const chatPage = '/pages/messages/chat'

/** Rows that nobody stands behind have no number, or 0. */
export function openProfile(uid: string): void {
  if (Number(uid) !== 0) void navigatePage(`${profilePage}?infoUid=${encodeURIComponent(uid)}`)
}

/** The page has his name as its title at once. */
export function openChat(uid: string, nickname: string): void {
  void navigatePage(`${chatPage}?type=user&friendid=${encodeURIComponent(uid)}&name=${encodeURIComponent(nickname)}`)
}
