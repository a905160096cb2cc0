import { isToggling, toggleCollect } from '@/components/lesson/collect'
import { toast } from '@/kit/dialogs'
import { teacherApi } from '@/page-services'
import { requireLogin } from '@/wiring'

interface Hearted {
  id: number | string
  isCollect: boolean
}

/** Collects a teacher, or no longer. `show` hears of it at once, and again should it fail. */
export async function toggleTeacher({ id, isCollect }: Hearted, show: (isCollect: boolean) => void): Promise<void> {
  if (!requireLogin({ resume: () => void afterLogin(id, show) })) return
  if (isToggling('teacher', id)) return
  show(!isCollect)
  if ((await toggleCollect('teacher', id)) === null) show(isCollect)
}

/** The account may have collected him long ago. */
async function afterLogin(id: Hearted['id'], show: (isCollect: boolean) => void): Promise<void> {
  const known = await teacherApi.fetchTeacherDetail(id).catch(() => null)
  if (!known?.isCollect) return toggleTeacher({ id, isCollect: false }, show)
  show(true)
  toast('已收藏')
}
