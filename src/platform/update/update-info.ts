/*
 * Asks the update service for the newest version and turns its reply into an UpdateInfo that the
 * rest can rely on in shape. The request carries the device's release bucket and, when known, its
 * version code. A failed request, an error number or a reply without any version ends as null,
 * whereas an address that doesn't match its pattern only becomes "" and leaves the other fields
 * usable.
 */
import { isPlainObject, numberOf, textOf } from '@/core/json'
import type { AppVersion } from '@/kit/updates'
import { normalizeApiReply } from '@/network/api/api-reply'
import { httpRequest } from '@/network/api/http-request'
import type { ClientConfig } from '@/utils/client-config'
import { stored } from '@/utils/stored'

const timeoutMs = 15_000

/** The newest version, as the service names it; "" is an address that there isn't or that isn't allowed. */
export interface UpdateInfo {
  versionName: string
  versionCode: number
  wgtVersion: string
  wgtUrl: string
  wgtSign: string
  pkgUrl: string
  iosStoreUrl: string
  forced: boolean
  note: string
}

type Config = Pick<ClientConfig, 'appUpdateUrl' | 'updateHost' | 'appStoreHost' | 'updatePublicKey' | 'isDev'>

/** New versions go to some devices first: each has its place among a hundred. */
const bucket = stored('velk_gray_bucket', { read: (value) => (/^\d{1,2}$/.test(String(value)) ? Number(value) : null), write: String })

/** null without a usable answer. */
export async function fetchUpdateInfo(config: Config, { versionCode }: AppVersion): Promise<UpdateInfo | null> {
  // A version code of 0 or less is left out of the query.
  const fields = { gbucket: releaseBucket(), ...(versionCode > 0 && { vc: versionCode }) }
  const query = Object.entries(fields).map(([name, value]) => `${name}=${value}`).join('&')
  const { appUpdateUrl } = config
  try {
    const reply = await httpRequest(`${appUpdateUrl}${appUpdateUrl.includes('?') ? '&' : '?'}${query}`, { timeout: timeoutMs })
    const { errno, data } = normalizeApiReply(reply.json())
    return errno === 0 ? parseUpdateInfo(config, data) : null
  } catch {
    return null
  }
}

function releaseBucket(): number {
  const known = bucket.read()
  // 0 is a valid place, hence the test against null.
  if (known !== null) return known
  const drawn = Math.floor(Math.random() * 100)
  // Stored at once, so the device keeps its place from 0 to 99 in later requests.
  bucket.write(drawn)
  return drawn
}

export function parseUpdateInfo(config: Config, data: unknown): UpdateInfo | null {
  if (!isPlainObject(data) || (!data.versionCode && !data.wgtVersion)) return null
  const { updateHost, appStoreHost, updatePublicKey, isDev } = config
  // Only https counts, with the default port written out or not.
  const host = `https://${literal(updateHost)}(?::443)?`
  const query = String.raw`(?:\?[^\s#]*)?$`
  const patterns = {
    wgtUrl: new RegExp(String.raw`^${host}/[\w-]+/wgt/[^\s\\/?#]+\.wgt${query}`, 'i'),
    pkgUrl: new RegExp(String.raw`^${host}/[^\s\\?#]+\.apk${query}`, 'i'),
    iosStoreUrl: new RegExp(String.raw`^(?:itms-apps://|https://${literal(appStoreHost)}/)[^\s\\]+$`, 'i'),
  }
  const address = (field: keyof typeof patterns) => {
    const url = textOf(data[field])
    // An empty address passes without a warning, and development builds skip the patterns. Package
    // addresses also need a configured updateHost; the store address doesn't depend on it.
    if (!url || isDev || ((updateHost || field === 'iosStoreUrl') && patterns[field].test(url))) return url
    console.warn('[app-update]', field, patterns[field].source, url)
    return ''
  }
  const versionName = textOf(data.versionName)
  const wgtSign = textOf(data.wgtSign)
  // A missing wgtVersion falls back to versionName, and forced accepts 1, "1" and true alike.
  return {
    versionName,
    versionCode: numberOf(data.versionCode),
    wgtVersion: textOf(data.wgtVersion) || versionName,
    // Code that nobody can vouch for is never fetched.
    wgtUrl: wgtSign && updatePublicKey ? address('wgtUrl') : '',
    wgtSign,
    pkgUrl: address('pkgUrl'),
    iosStoreUrl: address('iosStoreUrl'),
    forced: Number(data.forced) === 1,
    note: textOf(data.note),
  }
}

/**
 * Without this a dot in the host would match any character. Other special characters stay as they
 * are, so the host must be a plain name.
 */
function literal(host: string): string {
  return host.replaceAll('.', String.raw`\.`)
}
