import { readFileSync } from 'node:fs'
import path from 'node:path'

const agreements: ReadonlySet<string> = new Set([
  'userAgent', 'privacy', 'appPermission', 'infoCollect', 'thirdInfoCollect', 'vipAgreement', 'vskoVipAgreement', 'ioscreditrule',
  'ai_analyse', 'analyse',
])

const rules: ReadonlySet<string> = new Set(['rule', 'strength', 'integral', 'winscore'])

/** The text of that name as HTML; "" when there is none. */
export function agreement(name: string): string {
  return agreements.has(name) ? readText(name) : ''
}

/** What the rules of play, or of a score, say. */
export function rulesOf(kind: string): string {
  return rules.has(kind) ? readText(kind) : ''
}

/** What a tutor tells about a user, a player of the library, a level of the computer. */
export function tutorHelp(whose: 'user' | 'player' | 'ai'): string {
  return readText(`tutor_${whose}`)
}

function readText(name: string): string {
  return readFileSync(path.join(import.meta.dirname, 'texts', `${name}.html`), 'utf8').trim()
}
