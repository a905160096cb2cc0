import { numberOf, parseJsonText, record, textOf } from '@/core/json'
import type { Plugins } from '@/kit/native'
import type { AppVersion } from '@/kit/updates'
import { stored } from '@/utils/stored'
import { compareVersions, normalizeVersionCode } from './app-version'
import { isSigned } from './package-signature'
import type { UpdateInfo } from './update-info'

/** New code that waits on the device for the next launch. */
export interface StagedPackage {
  version: string
  /** Of the shell that it was made for. */
  vc: number
  path: string
  /** How often it couldn't be installed. */
  attempts: number
  stamp: number
}

export type StageResult = { ok: true; path: string } | { ok: false; reason: 'download' | 'verify' }

const mostAttempts = 2

const staged = stored('velk_pending_wgt', {
  read(value): StagedPackage | null {
    const { version, vc, path, attempts, stamp } = record<StagedPackage>(parseJsonText(value))
    if (!version || !path) return null
    return { version: textOf(version), vc: numberOf(vc), path: textOf(path), attempts: numberOf(attempts), stamp: numberOf(stamp) }
  },
  write: JSON.stringify,
})

export function readStaged(): StagedPackage | null {
  return staged.read()
}

export async function discardStaged(updates: Plugins['Updates']): Promise<void> {
  const old = staged.read()
  staged.remove()
  if (old) await updates.remove(old.path).catch(() => undefined)
}

/** After an install that failed. Answers how often it has; then the package may be gone. */
export async function countFailure(updates: Plugins['Updates'], failed: StagedPackage): Promise<number> {
  const attempts = failed.attempts + 1
  if (attempts >= mostAttempts) await discardStaged(updates)
  else staged.write({ ...failed, attempts })
  return attempts
}

export function decideStaged(waiting: StagedPackage | null, current: AppVersion): 'none' | 'discard' | 'install' {
  if (!waiting) return 'none'
  const fits = normalizeVersionCode(waiting.vc) === normalizeVersionCode(current.versionCode)
  const isNewer = compareVersions(waiting.version, current.wgtVersion) === 1
  return fits && isNewer && waiting.attempts < mostAttempts ? 'install' : 'discard'
}

/** Fetches the package unless it is here already; only what its makers have signed stays. */
export async function stagePackage(
  updates: Plugins['Updates'], { wgtUrl, wgtVersion: version, wgtSign }: UpdateInfo, vc: number, publicKey: string,
): Promise<StageResult> {
  const known = staged.read()
  if (known?.version === version && known.vc === vc && (await updates.exists(known.path).catch(() => false))) return { ok: true, path: known.path }
  const path = await updates.download(wgtUrl).catch(() => '')
  if (!path) return { ok: false, reason: 'download' }
  const bytes = await updates.read(path).catch(() => null)
  if (!bytes || !(await isSigned(bytes, wgtSign, publicKey))) {
    await updates.remove(path).catch(() => undefined)
    return { ok: false, reason: 'verify' }
  }
  await discardStaged(updates)
  staged.write({ version, vc, path, attempts: 0, stamp: Date.now() })
  return { ok: true, path }
}
