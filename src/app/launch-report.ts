import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import { device, onNetwork } from '@/kit/device'
import { painted } from '@/kit/screen/frames'
import { resolveAppVersion } from '@/platform/update/app-version'
import { clientConfig } from '@/utils/client-config'
import { currentUid, stored } from '@/utils/stored'
import { foregroundRouteMark } from '@/utils/usage/foreground-mark'
import { flushTrackQueue, setTrackBaseFields, trackEvent } from '@/utils/usage/track'
import { usageEventAppAbnormalExit, usageEventAppLaunch } from '@/utils/usage/usage-events'

const versionMs = 1500
const deviceId = stored('velk_did', { read: (value) => String(value ?? '') })

/** Tells of this start, and of the end of the run before when the app was still in the foreground. */
export function reportLaunch(): void {
  const { userAgent } = device
  setTrackBaseFields({
    uid: currentUid(),
    pf: device.platform,
    rt: device.runtime,
    dm: clientConfig.isDev ? '1' : '',
    sh: userAgent.includes(' Electron/') ? 'pc' : '',
    wv: chromeMajorVersion(userAgent),
    did: trackDeviceId(),
  })
  onNetwork(({ online }) => {
    if (online) flushTrackQueue()
  })
  const exit = foregroundRouteMark.take()
  void painted().then(flushTrackQueue).then(knowVersion).finally(() => {
    trackEvent(usageEventAppLaunch)
    if (exit) trackEvent(usageEventAppAbnormalExit, exit)
  })
}

/** Both events name the code that runs, unless the phone takes too long to tell. */
async function knowVersion(): Promise<void> {
  const version = resolveAppVersion().then((ver) => setTrackBaseFields({ ver }))
  await withLimit(version, versionMs, systemClock, () => new Error('timeout')).catch(() => undefined)
}

function chromeMajorVersion(userAgent: string): string {
  return /\bChrome\/(\d+)/.exec(userAgent)?.[1] ?? ''
}

/** Tells installations apart, not people; "" where nothing can be stored. */
function trackDeviceId(): string {
  const known = deviceId.read()
  if (known) return known
  const made = `d${Date.now().toString(36)}${Math.random().toString(36).slice(2, 10)}`
  deviceId.write(made)
  return deviceId.kept() ? made : ''
}
