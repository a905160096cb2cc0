import { readFileSync } from 'node:fs'
import path from 'node:path'

const names: ReadonlySet<string> = new Set([
  'userAgent', 'privacy', 'appPermission', 'infoCollect', 'thirdInfoCollect', 'vipAgreement', 'vskoVipAgreement', 'ioscreditrule',
  'ai_analyse', 'analyse',
])

/** The text of that name as HTML; "" when there is none. */
export function agreement(name: string): string {
  return names.has(name) ? readFileSync(path.join(import.meta.dirname, 'texts', `${name}.html`), 'utf8').trim() : ''
}
