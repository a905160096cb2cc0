import { numberOf, parseJsonText, record, textOf } from '@/core/json'
import type { AppVersion } from '@/kit/updates'
import { stored } from '@/utils/stored'
import { compareVersions, normalizeVersionCode } from './app-version'
import type { UpdateInfo } from './update-info'

/** The version below which the service no longer takes this app. */
interface ForcedGate {
  vc: number
  /** "" when any code in that shell will do. */
  wgt: string
  stamp: number
}

const gate = stored('__forced_update_gate__', {
  read(value): ForcedGate | null {
    const { vc, wgt, stamp } = record<ForcedGate>(parseJsonText(value))
    return numberOf(vc) > 0 ? { vc: numberOf(vc), wgt: textOf(wgt), stamp: numberOf(stamp) } : null
  },
  write: JSON.stringify,
})

export function hasForcedGate(): boolean {
  return gate.read() !== null
}

export function isSatisfied({ vc, wgt }: Pick<ForcedGate, 'vc' | 'wgt'>, current: AppVersion): boolean {
  const [needed, installed] = [normalizeVersionCode(vc), normalizeVersionCode(current.versionCode)]
  return installed > needed || (installed === needed && (wgt === '' || current.wgtVersion === '' || compareVersions(current.wgtVersion, wgt) >= 0))
}

/** Lets go of an app that is new enough. */
export function openGateFor(current: AppVersion): void {
  const known = gate.read()
  if (known && isSatisfied(known, current)) gate.remove()
}

/** Follows what the service says now. */
export function setGate({ forced, versionCode: vc, wgtVersion }: UpdateInfo, current: AppVersion): void {
  const wgt = normalizeVersionCode(vc) === normalizeVersionCode(current.versionCode) ? wgtVersion : ''
  if (forced && !isSatisfied({ vc, wgt }, current)) gate.write({ vc, wgt, stamp: Date.now() })
  else gate.remove()
}
