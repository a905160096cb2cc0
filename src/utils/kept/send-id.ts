import { randomText } from '@/utils/random-text'

/** Names what is sent, so that the service keeps it once: the same words sent again, because no answer came, have the same name. */
export function createSendId() {
  let last = { words: '', id: '' }
  return {
    of(words: string): string {
      if (last.words !== words) last = { words, id: randomText(16) }
      return last.id
    },
    /** It has arrived: the same words are something new now. */
    arrived(): void {
      last = { words: '', id: '' }
    },
  }
}
