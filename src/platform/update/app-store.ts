import type { Clock } from '@/core/clock'
import { device } from '@/kit/device'
import { native } from '@/kit/native'
import { resolveMarketType } from '@/network/connection/stored-config'
import { appPackageId, appStoreId } from '@/utils/product'

/** A store that has said nothing until then is open. */
const patienceMs = 1200

/** The store's app on phones of each maker. */
const stores = new Map([
  ['huawei', 'com.huawei.appmarket'],
  ['honor', 'com.hihonor.appmarket'],
  ['xiaomi', 'com.xiaomi.market'],
  ['oppo', 'com.heytap.market'],
  ['vivo', 'com.bbk.appstore'],
  ['meizu', 'com.meizu.mstore'],
  ['tencent', 'com.tencent.android.qqdownloader'],
  ['360', 'com.qihoo.appstore'],
  ['google', 'com.android.vending'],
])

/** Whether people can be sent to rate the app. */
export function canRateApp(): boolean {
  return native('Updates') !== null && (device.platform === 'ios' ? appStoreId : appPackageId) !== ''
}

/** Whether the page where people rate the app has opened. */
export async function openStoreReview(clock: Clock): Promise<boolean> {
  if (device.platform !== 'ios') return openAppMarket(clock, resolveMarketType('android'))
  return appStoreId !== '' && openStore(clock, `itms-apps://itunes.apple.com/app/id${appStoreId}?action=write-review`)
}

/** The app's page in the store of this channel, else in any. */
export async function openAppMarket(clock: Clock, channel: string): Promise<boolean> {
  if (!appPackageId) return false
  const page = `market://details?id=${appPackageId}`
  const store = stores.get(channel)
  return (store !== undefined && (await openStore(clock, page, store))) || openStore(clock, page)
}

export function openStore(clock: Clock, url: string, store?: string): Promise<boolean> {
  const updates = native('Updates')
  if (!updates) return Promise.resolve(false)
  return new Promise((resolve) => {
    const cancel = clock.after(patienceMs, () => resolve(true))
    updates.openStore(url, store).then(() => resolve(true), () => resolve(false)).finally(cancel)
  })
}
