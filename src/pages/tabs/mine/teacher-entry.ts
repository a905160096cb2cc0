import { proxyRefs, ref } from 'vue'
import { joined } from '@/core/late'
import { deskApi } from '@/page-services'
import { hasStoredUid } from '@/utils/session'
import { stored } from '@/utils/stored'

const known = stored('teacher_entry_enabled_v1', { read: (value) => !['0', 'false'].includes(String(value ?? '')), write: Number })

/** Whether the service takes teachers: as it was the last time, until it says so itself. */
export function useTeacherEntry() {
  const enabled = ref(known.read())

  const refresh = joined(async () => {
    if (!hasStoredUid()) return
    const { enabled: open, loggedIn } = await deskApi.fetchTeacherApplyInit()
    if (!loggedIn) return
    enabled.value = open
    known.write(open)
  })

  /** Rejects without a connection; what is known stays then. */
  return proxyRefs({ enabled, refresh })
}
