import { isPlainObject, record, textOf } from '@/core/json'
import { checkedTypes, type CheckedType } from '@/core/protocol/chat'
import type { ApiClient } from '@/network/api/api-client'

export interface Moderation {
  pass: boolean
  /** Why not. */
  message: string
}

export type CheckTextModeration = (content: string, type?: CheckedType) => Promise<Moderation>

const refusal = '内容含敏感信息'
/** On a bad line nobody waits for longer before he may send. */
const patienceMs = 2000

/** Whether a text, a nickname or a picture, as a data URL, may be shown to others. Who can't be asked objects to nothing: the service checks again. */
export function createTextModeration(api: Pick<ApiClient, 'callApiRaw'>): CheckTextModeration {
  return async (text, type = checkedTypes.text) => {
    const reply = record(await api.callApiRaw('message', 'chat_check', { text, type }, { timeout: patienceMs }).catch(() => null))
    if (Number(reply.conclusionType) === 2) {
      const [first]: unknown[] = Array.isArray(reply.data) ? reply.data : []
      return { pass: false, message: (isPlainObject(first) && textOf(first.msg)) || refusal }
    }
    return reply.error_msg ? { pass: false, message: textOf(reply.error_msg) } : { pass: true, message: '' }
  }
}
