/*
 * Fetches the lesson that goes with a game and opens its page. The reply comes in several shapes,
 * which are brought to one list, and its first usable entry is shown.
 */
import { proxyRefs, shallowRef } from 'vue'
import { isPlainObject, record, records, textOf } from '@/core/json'
import { routeGetGameEndInfo } from '@/core/protocol/routes'
import { isPageBuilt } from '@/kit/pages'
import { dataOf } from '@/network/api-reply'
import { featureFlags } from '@/utils/feature-flags'
import { navigatePage } from '@/utils/navigation'
import { sendMessage } from '@/wiring'

const lessonPage = '/pages/lesson/detail'
/**
 * Dots come on top: a name of 10 characters shows 8 and "...", one of 8 stays whole.
 */
const longestName = 8

/** The course that the service recommends to whoever looks at a game. */
export function useLesson() {
  const lesson = shallowRef<{ id: string; name: string } | null>(null)

  return proxyRefs({
    lesson,
    async load(chessid: string): Promise<void> {
      // Without the flag or the page there would be nothing to open, so no request is made.
      if (!featureFlags.lesson || !isPageBuilt(lessonPage)) return
      const reply = await sendMessage(routeGetGameEndInfo, { chessid }).catch(() => null)
      const [first] = reply ? readLessons(dataOf(reply).lessonInfo) : []
      // A failed request or an empty list also clears a lesson found earlier.
      lesson.value = first ?? null
    },
    open(): void {
      if (lesson.value) void navigatePage(`${lessonPage}?id=${encodeURIComponent(lesson.value.id)}`)
    },
  })
}

/** A list, a list in a record, or a single one. */
function readLessons(info: unknown): { id: string; name: string }[] {
  // Looks one level deeper first; a single lesson is then wrapped into a list of one.
  const inner = record(info).lessonInfo ?? info
  return records(isPlainObject(inner) ? [inner] : inner).flatMap(({ id, bookname }) => {
    const name = textOf(bookname).trim()
    if (!id || !name) return []
    return { id: textOf(id), name: name.length > longestName ? `${name.slice(0, longestName)}...` : name }
  })
}
