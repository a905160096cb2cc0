/** Hands the address to the browser, or to the app that knows it. False: nothing opened; browsers do so only in answer to a touch. */
export function openOutside(url: string): boolean {
  const opened = window.open(url, '_blank')
  // What opens there has no business with this page.
  if (opened) opened.opener = null
  return opened !== null
}
