import { isOpenPage, type Page } from '@/kit/pages'
import { teacherEntryClosedText } from '@/network/lessons/desk-api'
import { queueModal } from '@/utils/modal-queue'
import { isTopPage, navigateBackOrHome } from '@/utils/navigation'

/** Back to where the way to the desk begins. */
export async function leaveDesk(page: Page): Promise<void> {
  if (isTopPage(page)) await navigateBackOrHome()
}

/** Nobody can do anything here: says why, and leaves. */
export async function refuseAtDesk(page: Page, message: string): Promise<void> {
  if (!isOpenPage(page)) return
  await queueModal({ title: '提示', content: message || teacherEntryClosedText, showCancel: false })
  await leaveDesk(page)
}
