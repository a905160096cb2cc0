import { positive } from '@/core/json'
import { stored } from '@/utils/stored'

/** The AI level that the list of levels enters by itself when it is shown next; 0 for none. */
export const guankaAutoEnter = stored('guankaAutoEnter', { read: positive })
