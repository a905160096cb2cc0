import { device } from '@/kit/device'
import { native } from '@/kit/native'
import type { AppVersion } from '@/kit/updates'

/** null where the app can't be asked. */
export async function getAppVersionInfo(updates = native('Updates')): Promise<AppVersion | null> {
  return (await updates?.version().catch(() => null)) ?? null
}

/** What the user reads: the version of the code that runs; "" is unknown. */
export async function resolveAppVersion(): Promise<string> {
  const version = await getAppVersionInfo()
  return version?.wgtVersion || version?.versionName || device.appVersion
}

/** 1 when `a` is the newer one, -1 when `b` is, else 0. */
export function compareVersions(a: string, b: string): -1 | 0 | 1 {
  const [ours, theirs] = [a, b].map((version) => version.split('.').map((part) => Number.parseInt(part, 10) || 0))
  for (let at = 0; at < Math.max(ours?.length ?? 0, theirs?.length ?? 0); at++) {
    const difference = (ours?.[at] ?? 0) - (theirs?.[at] ?? 0)
    if (difference !== 0) return difference > 0 ? 1 : -1
  }
  return 0
}

/** Builds of one version differ in the last five digits unless the code has the older, short form. */
export function normalizeVersionCode(value: unknown): number {
  const code = Math.trunc(Number(value)) || 0
  if (code <= 0) return 0
  const isShort = Math.floor(code / 10_000_000) <= 4 && Math.floor(code / 100_000) % 100 === 0
  return isShort ? code : Math.floor(code / 100_000) * 100_000
}
