import { Refusal } from '../core/refusal'
import type { Operations } from '../service'
import { whole } from '../wire/input'
import { apiOps, raw } from '../wire/registry'
import { checkContent } from './moderation'

export function chatOperations(): Operations {
  return {
    api: apiOps({
      /** Asked before something is sent; what is stored is checked again. */
      'message/chat_check': {
        who: 'user',
        run(_call, { text, type }) {
          try {
            checkContent(String(text ?? ''), whole(type, { min: 1, max: 2, or: 1 }) === 2 ? 2 : 1)
            return raw({ conclusionType: 1, data: [] })
          } catch (error) {
            if (!(error instanceof Refusal)) throw error
            return raw({ conclusionType: 2, data: [{ msg: error.message }] })
          }
        },
      },
    }),
  }
}
