import { memberOf, numberOf, parseJsonText, record, textOf } from '@/core/json'
import { providerNames, type ProviderName } from '@/core/protocol/providers'
import { session } from '@/kit/storage'

interface Authorising {
  provider: ProviderName
  key: string
  signsIn: boolean
  since: number
}

const place = 'velk_authorising'

/** Who is just proving himself on the service's page. Each tab waits for its own answer, also when it is loaded anew. */
export const authorising = {
  read() {
    const { provider, key, signsIn, since } = record(parseJsonText(session?.getItem(place)))
    return { provider: memberOf(providerNames, provider), key: textOf(key), signsIn: signsIn === true, since: numberOf(since) }
  },
  write(value: Authorising): void {
    try {
      session?.setItem(place, JSON.stringify(value))
    } catch {
      // On a full device the login goes on as long as the page stays.
    }
  },
  remove: () => session?.removeItem(place),
}
