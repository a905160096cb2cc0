import { proxyRefs, ref } from 'vue'
import { Newest } from '@/core/late'
import { toast } from '@/kit/dialogs'
import { rewardApi } from '@/page-services'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { hasStoredLogin } from '@/utils/session'
import { currentUid } from '@/utils/stored'
import { requireLogin } from '@/wiring'

const signInPage = '/pages/lesson/sign-in'

/** The day's sign-in by one tap; `boot` loads the page for its user. */
export function useDailySignIn(boot: () => void) {
  const signed = ref(false)
  const newest = new Newest()
  let signing = false

  /** Rejects without a connection. */
  async function load(): Promise<void> {
    const isNewest = newest.begin()
    const uid = currentUid()
    const { signedToday } = await rewardApi.fetchSignInInfo()
    if (isNewest() && uid === currentUid()) signed.value = signedToday
  }

  async function signIn(): Promise<void> {
    if (!hasStoredLogin()) return void requireLogin({ resume: boot })
    if (signing) return
    signing = true
    const { ok, lost, message } = signed.value ? { ok: false, lost: false, message: '' } : await rewardApi.submitSignIn()
    signing = false
    if (lost) return toast(message)
    if (ok) {
      signed.value = true
      // What was asked before doesn't know of it.
      newest.cancel()
      boot()
      await queueModal({ title: '恭喜', content: message || '签到成功', showCancel: false })
    }
    // A refusal is explained there, too.
    await navigatePage(signInPage)
  }

  return proxyRefs({ signed, load, signIn })
}
