import { readFileSync } from 'node:fs'
import path from 'node:path'
import { memberOf } from '@/core/json'
import { ruleNames, textNames } from '@/core/protocol/texts'

/** The text of that name as HTML; "" when there is none. */
export function agreement(name: string): string {
  const known = memberOf(textNames, name)
  return known ? readText(known) : ''
}

/** "" when there are none of that name. */
export function rulesOf(name: string): string {
  const known = memberOf(ruleNames, name)
  return known ? readText(known) : ''
}

/** What a tutor tells about a user, a player of the library, a level of the computer. */
export function tutorHelp(whose: 'user' | 'player' | 'ai'): string {
  return readText(`tutor_${whose}`)
}

function readText(name: string): string {
  return readFileSync(path.join(import.meta.dirname, 'texts', `${name}.html`), 'utf8').trim()
}
