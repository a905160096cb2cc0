import { memberOf, numberOf, record, textOf } from '@/core/json'
import { providerNames } from '@/core/protocol/providers'
import { stored } from '@/utils/stored'

/** Who is just proving himself on the service's page. */
export const authorising = stored('velk_authorising', {
  read(value) {
    const { provider, key, signsIn, since } = record(value)
    return { provider: memberOf(providerNames, provider), key: textOf(key), signsIn: signsIn === true, since: numberOf(since) }
  },
})
