import { watch } from 'vue'
import { usePage } from '@/kit/pages'
import { connectionUiState } from '@/network/connection/connection-state'
import { isTopPage } from '@/utils/navigation'

/** Loads what the page couldn't get as soon as the network is back. */
export function useReloadOnline(load: () => Promise<void>): void {
  const page = usePage()
  watch(() => connectionUiState.offline, (offline) => {
    if (!offline && isTopPage(page)) void load()
  })
}
