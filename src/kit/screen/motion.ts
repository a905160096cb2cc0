/**
 * Reads the system setting afresh at each call, keeping no copy.
 */
export function wantsLessMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
