/*
 * Loads a teacher's details and keeps the heart in step with what is tapped here and what is
 * collected elsewhere. A change of account loads again, since the heart belongs to the user. The
 * first load is left to the caller.
 */
import { onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { collectChangedEvent } from '@/components/lesson/collect'
import { Newest } from '@/core/late'
import { on } from '@/kit/events'
import type { TeacherDetail } from '@/network/lessons/teacher-api'
import { shareSheet, teacherApi } from '@/page-services'
import { appDisplayName } from '@/utils/product'
import { sessionState } from '@/utils/session'
import { toggleTeacher } from '../teacher-heart'

/** Who he is, and the user's heart. */
export function useTeacher(id: string) {
  const detail = shallowRef<TeacherDetail | null>(null)
  const isAwaited = ref(true)
  const newest = new Newest()

  /** What can't be loaded stays as it was. */
  async function load(): Promise<void> {
    const isNewest = newest.begin()
    const loaded = await teacherApi.fetchTeacherDetail(id).catch(() => null)
    // An older answer changes nothing, not even isAwaited, which waits for the newest load.
    if (!isNewest()) return
    if (loaded) detail.value = loaded
    isAwaited.value = false
  }

  function showHeart(isCollect: boolean): void {
    // The ref is shallow, so a changed field would go unnoticed; only a new object is seen.
    if (detail.value) detail.value = { ...detail.value, isCollect }
  }

  watch(() => sessionState.uid, () => void load())
  onScopeDispose(on(collectChangedEvent, (changed) => {
    if (changed.type === 'teacher' && changed.id === id) showHeart(changed.collected)
  }))

  return proxyRefs({
    detail,
    isAwaited,
    load,
    // showHeart runs at once with the new state, and again with the old one should it fail.
    collect: () => void (detail.value && toggleTeacher(detail.value, showHeart)),
    share(): void {
      if (!detail.value) return
      const { teacher, appellation: desc, teacherphoto: image } = detail.value
      const card = { kind: 'teacher', id, title: `${teacher}讲师`, desc, image } as const
      shareSheet.shareWithFallback({ type: 'teacher', teacherid: id }, { title: `${teacher}讲师主页 - ${appDisplayName}` }, { card })
    },
  })
}
