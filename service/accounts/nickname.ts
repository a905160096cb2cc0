import { checkWords } from '../common/moderation'
import { Refusal, refuse } from '../core/refusal'
import { text } from '../wire/input'

const longest = 16

/** What the user wants to be called. */
export function readNickname(value: unknown): string {
  const nickname = text(value, 100).replace(/\s+/g, ' ')
  if (!nickname) throw refuse('昵称不能为空')
  if ([...nickname].length > longest) throw refuse(`昵称最多 ${longest} 个字`)
  checkWords(nickname)
  return nickname
}

/** What a provider calls its user, as far as it will do here; else "". */
export function providedNickname(name: string): string {
  try {
    return readNickname([...name.trim()].slice(0, longest).join(''))
  } catch (error) {
    if (error instanceof Refusal) return ''
    throw error
  }
}
