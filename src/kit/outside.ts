import { phone } from './phone'

/** Hands the address to the browser, or to the app that knows it. False: nothing opened; browsers do so only in answer to a touch. */
export async function openOutside(url: string): Promise<boolean> {
  if (phone) return phone.openOutside(url)
  const opened = window.open(url, '_blank')
  // What opens there has no business with this page.
  if (opened) opened.opener = null
  return opened !== null
}
