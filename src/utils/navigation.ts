import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { toast } from '@/kit/dialogs'
import { getPages, goBack, openPage, PageError, relaunch, switchTab, type Page } from '@/kit/pages'
import { homeRoute } from './product'

const guardMs = 1500
let running = 0

/** Opens a page, unless another navigation has just begun: a double tap opens one page. */
export async function navigatePage(url: string, missing = '敬请期待'): Promise<boolean> {
  const start = Date.now()
  if (start - running < guardMs) return false
  running = start
  try {
    await openPage(url)
    return true
  } catch (error) {
    const reason = error instanceof PageError ? error.reason : ''
    if (reason === 'missing') toast(missing)
    else console.warn(`[nav] ${url}`, error)
    if (reason === 'load') toast('网络不太好，请稍后重试')
    return false
  } finally {
    if (running === start) running = 0
  }
}

let leaving: Page | null = null

/** As the back key does; from a tab page home. Asked for twice, it leaves one page. */
export async function navigateBackOrHome(): Promise<void> {
  const page = getTopPage()
  if (!page || page === leaving) return
  leaving = page
  try {
    await goBack()
  } catch {
    await switchTab(homeRoute).catch(() => relaunch(homeRoute))
  } finally {
    leaving = null
  }
}

/** Whether the route was another than home, and home is on its way. */
export function backToHome(route: string): boolean {
  if (`/${route.replace(/^\//, '')}` === homeRoute) return false
  void switchTab(homeRoute)
  return true
}

const readMs = 800

/** From a page that has nothing (more) to show, when the user has read why. */
export async function leaveSoon(page: Page, after = readMs): Promise<void> {
  await pause(systemClock, after)
  if (isTopPage(page)) await navigateBackOrHome()
}

export function getTopPage(): Page | null {
  return getPages().at(-1) ?? null
}

export function isTopPage(page: Page | null | undefined): boolean {
  const top = getTopPage()
  return !page || !top || page === top
}
