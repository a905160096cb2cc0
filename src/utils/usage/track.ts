/*
 * Holds one shared UsageTracker behind plain functions that return without waiting for the
 * network.
 */
import { request } from '@/kit/http'
import { clientConfig } from '@/utils/client-config'
import { UsageTracker, type UsageEvent, type UsageFields } from './usage-tracker'

const tracker = new UsageTracker({ url: clientConfig.trackReportUrl, now: Date.now, request })

/** Sends a usage event, now or when the network is back. */
export function trackEvent(event: UsageEvent, fields?: UsageFields): void {
  void tracker.track(event, fields)
}

export function flushTrackQueue(): void {
  void tracker.flush()
}

export function setTrackBaseFields(fields: UsageFields): void {
  tracker.setBaseFields(fields)
}

export function setTrackUid(uid: number | null): void {
  // A null uid removes the field from the base fields, so later events carry none.
  tracker.setBaseFields({ uid })
}
