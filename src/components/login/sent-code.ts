import { numberOf, record, textOf } from '@/core/json'
import { stored } from '@/utils/stored'

interface SentCode {
  mobile: string
  /** From then on the number may get another one. */
  restsUntil: number
  wrong: number
}

/** The last code that was sent. The user leaves to look for it, and the phone may end the app meanwhile. */
export const sentCode = stored('velk_sent_code', {
  read(value): SentCode {
    const { mobile, restsUntil, wrong } = record<SentCode>(value)
    return { mobile: textOf(mobile), restsUntil: numberOf(restsUntil), wrong: numberOf(wrong) }
  },
})
