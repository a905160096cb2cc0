import { isPlainObject } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { emit } from '@/kit/events'
import { ensureSocketConnected, recordService } from '@/wiring'

export const collectChangedEvent = 'lesson:collectChanged'

declare module '@/kit/events' {
  interface AppEvents {
    /** A lesson and a teacher may have the same id. */
    'lesson:collectChanged': { type: 'lesson' | 'teacher'; id: string; collected: boolean }
  }
}

/** What is being asked for: more taps meanwhile are impatience, and must not undo it. */
const asked = new Map<string, Promise<boolean | null>>()
const keyOf = (type: 'lesson' | 'teacher', id: number | string) => `${type} ${id}`

export const isToggling = (...collected: Parameters<typeof keyOf>): boolean => asked.has(keyOf(...collected))

/** Collects the lesson or the teacher, or no longer, and says so. null: nothing has changed. */
export function toggleCollect(type: 'lesson' | 'teacher', id: number | string): Promise<boolean | null> {
  const key = keyOf(type, id)
  const answer = asked.get(key) ?? toggle(type, id).finally(() => asked.delete(key))
  asked.set(key, answer)
  return answer
}

async function toggle(type: 'lesson' | 'teacher', id: number | string): Promise<boolean | null> {
  try {
    await ensureSocketConnected()
    const reply = await recordService.updateCollect({ type, id })
    if (!succeeded(reply)) {
      toast(reply.message || '操作失败')
      return null
    }
    const collected = isPlainObject(reply.data) && Boolean(reply.data.result)
    emit(collectChangedEvent, { type, id: String(id), collected })
    toast(collected ? '收藏成功' : '取消收藏')
    return collected
  } catch {
    toast('网络异常')
    return null
  }
}
