/*
 * Connects one shared ErrorReporter with usage tracking, the top page's route and the stale-chunk
 * reload.
 */
import { getTopPage } from '@/utils/navigation'
import { reloadOnStaleChunk } from '@/utils/web/stale-chunk'
import { ErrorReporter, type ErrorKind } from './error-reporter'
import { trackEvent } from './track'
import { usageEventJsError } from './usage-events'
import type { UsageFields } from './usage-tracker'

const reporter = new ErrorReporter({
  now: Date.now,
  send: (fields) => trackEvent(usageEventJsError, fields),
  topRoute: () => getTopPage()?.route ?? '',
  heal: reloadOnStaleChunk,
})

/** For the diagnostic line of the feedback page. */
export const recentErrors = reporter.recent

export function reportError(kind: ErrorKind, error: unknown, extra?: UsageFields): void {
  // A failure of the reporting itself ends at the console; thrown further, it could be caught and
  // reported as a new error.
  try {
    reporter.report(kind, error, extra)
  } catch (failure) {
    console.error(failure)
  }
}
