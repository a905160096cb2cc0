import type { DownloadRecord } from '@/services/downloads/download-records'
import { downloadStatus } from '@/services/downloads/download-records'

export interface CachedLesson {
  pid: string
  ptitle: string
  /** As the service has it. */
  pimage: string
  done: number
  /** On their way, or waiting. */
  active: number
  doneSizeMB: number
}

/** Lessons of which something is on the device, or on its way there: those that are coming first. */
export function cachedLessons(records: readonly DownloadRecord[]): CachedLesson[] {
  const lessons = new Map<string, CachedLesson>()
  for (const { pid, ptitle, pimage, status, videosize } of records) {
    const { done, active, doneSizeMB, ...known } = lessons.get(pid) ?? { pid, ptitle: '', pimage: '', done: 0, active: 0, doneSizeMB: 0 }
    const isDone = status === downloadStatus.done
    lessons.set(pid, {
      pid,
      ptitle: known.ptitle || ptitle,
      pimage: known.pimage || pimage,
      done: done + Number(isDone),
      active: active + Number(!isDone && status !== downloadStatus.failed),
      doneSizeMB: doneSizeMB + (isDone ? videosize : 0),
    })
  }
  return [...lessons.values()].sort((a, b) => b.active - a.active || b.done - a.done)
}
