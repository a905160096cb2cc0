import { createHash } from 'node:crypto'

export interface SignSettings {
  appKey: string
  signSalt: string
  signToken: string
}

/** The digest over the query's items as they stand in the address. */
function signItems(items: readonly string[], { signSalt, signToken }: SignSettings): string {
  const text = [...items].sort((a, b) => (a < b ? -1 : a > b ? 1 : 0)).join('&')
  return createHash('md5').update(`${text}&${signSalt}${signToken && `&token=${signToken}`}`).digest('hex')
}

/** A check of form: every copy of the app holds the key, so it never tells who calls. */
export function isSigned(search: string, settings: SignSettings): boolean {
  const items = search.split('&').filter(Boolean)
  const unsigned = items.filter((item) => !item.startsWith('sign='))
  return unsigned.includes(`appKey=${settings.appKey}`) && items.includes(`sign=${signItems(unsigned, settings)}`)
}
