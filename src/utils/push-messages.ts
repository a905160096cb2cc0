/*
 * Counts pushes by whether they arrived or were clicked, and opens the page that a clicked one
 * names. The flag keeps a second call from registering the listener twice.
 */
import { isPlainObject, parseJsonText } from '@/core/json'
import { onPush } from '@/kit/events'
import { openPage, relaunch, switchTab } from '@/kit/pages'
import { trackEvent } from './usage/track'
import { usageEventPushClick, usageEventPushReceive } from './usage/usage-events'

let installed = false

export function installPushHandler(): void {
  if (installed) return
  installed = true
  onPush(({ type, payload }) => {
    trackEvent(type === 'click' ? usageEventPushClick : usageEventPushReceive)
    if (type === 'click') void openPushedPage(payload)
  })
}

async function openPushedPage(payload: unknown): Promise<void> {
  const message = parseJsonText(payload)
  const path = isPlainObject(message) ? String(message.path ?? '').trim() : ''
  if (!path.startsWith('/pages/')) return
  // A way that rejects counts as false and the next is tried; the first success ends the loop.
  for (const open of [openPage, switchTab, relaunch]) {
    if (await open(path).then(() => true, () => false)) return
  }
}
