import { proxyRefs, ref } from 'vue'
import { fetchMineSummary } from '@/components/user/mine-summary'
import { onPage } from '@/kit/pages'
import { hasStoredLogin } from '@/utils/session'

/** The user's points, for the card at the head of a page. */
export function usePoints() {
  /** "" while nobody can tell. */
  const amount = ref('')
  const isAwaited = ref(hasStoredLogin())

  async function load() {
    if (!hasStoredLogin()) return
    const score = await fetchMineSummary().then((summary) => summary.score, () => '-')
    if (score !== '-') amount.value = score.replaceAll(',', '')
    isAwaited.value = false
  }

  onPage({ onShow: () => void load() })

  return proxyRefs({ amount, isAwaited, load })
}
