/*
 * Builds the one AppUpdate instance at import time and hands it the real clock, native plugin,
 * client config, dialogs, tracking and store openers.
 */
import { systemClock } from '@/core/clock'
import { device, network } from '@/kit/device'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { native } from '@/kit/native'
import { resolveMarketType } from '@/network/connection/stored-config'
import { isInfoHidden } from '@/network/review-mode'
import { clientConfig } from '@/utils/client-config'
import { queueModal } from '@/utils/modal-queue'
import { trackEvent } from '@/utils/usage/track'
import { openAppMarket, openStore } from './app-store'
import { AppUpdate } from './app-update'

/** Its code is loaded where there is something to update: no browser needs it. */
export const appUpdate = new AppUpdate({
  clock: systemClock,
  updates: native('Updates'),
  config: clientConfig,
  platform: device.platform,
  ask: (question) => queueModal({ ...question, everywhere: true }),
  toast,
  showLoading: (text) => showLoading(text, true),
  hideLoading,
  track: trackEvent,
  // Handed over as functions, this and the channel are looked up each time they're called, so a
  // change of network after startup is still noticed.
  isOnWifi: () => network().type === 'wifi',
  channel: () => resolveMarketType('android'),
  inReview: isInfoHidden,
  // Binds the system clock, so a caller passes the channel alone.
  openMarket: (channel) => openAppMarket(systemClock, channel),
  openStore: (url) => openStore(systemClock, url),
})
