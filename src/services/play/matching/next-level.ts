import { positive } from '@/core/json'
import { stored } from '@/utils/stored'

/** The AI level that the page of the levels enters when it is shown again; 0 for none. */
export const nextLevel = stored('guankaAutoEnter', { read: positive, write: String })
