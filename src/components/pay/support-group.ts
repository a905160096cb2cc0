/*
 * Fetches the support contact on demand and keeps it beside an `open` flag.
 */
import { proxyRefs, ref, shallowRef } from 'vue'
import type { SupportContact } from '@/core/protocol/shop'
import { shopApi } from '@/wiring'

/** The group of those who have paid. */
export function useSupportGroup() {
  const contact = shallowRef<SupportContact | null>(null)
  const open = ref(false)

  async function load(): Promise<SupportContact | null> {
    // A contact once fetched is reused; while it is null, a call asks again.
    contact.value ??= await shopApi.fetchSupportContact()
    return contact.value
  }

  return proxyRefs({ contact, open, load })
}
