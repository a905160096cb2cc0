import { phone } from './phone'

/** Ends the app; null where an app can't end itself. */
export function quitApp(): (() => void) | null {
  return phone?.quit ?? null
}
