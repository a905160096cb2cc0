import { currentUid, stored } from '@/utils/stored'

/**
 * The user in the bar of the first page: at the next start the document shows him before any script has run, see
 * index.html. Another build may draw it otherwise.
 */
export function keepOwnBar(): void {
  const uid = currentUid()
  const bar = document.querySelector('[data-page="pages/tabs/play"] header')
  const build = document.querySelector<HTMLLinkElement>('link[rel=modulepreload]')?.href
  if (uid && bar && build) stored(`velk_bar:${uid}`, { read: String }).write(build + bar.innerHTML)
}
