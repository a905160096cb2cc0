/*
 * Builds the `Phone` object on Capacitor plugins. Methods that return nothing run through
 * `attempt`, which logs a failure and goes on; `openOutside` and `savePicture` answer false
 * instead, while `keepScreenOn` hands its promise, rejection included, to the caller.
 */
import { KeepAwake } from '@capacitor-community/keep-awake'
import { App } from '@capacitor/app'
import { AppLauncher } from '@capacitor/app-launcher'
import { Haptics, ImpactStyle } from '@capacitor/haptics'
import { ScreenOrientation } from '@capacitor/screen-orientation'
import { StatusBar } from '@capacitor/status-bar'
import { device } from '../device'
import type { Phone } from '../phone'
import { saveToAlbum } from './album'
import { keepItem } from './items'

/** For what the app goes on without. */
const attempt = (work: Promise<void>) => void work.catch(console.warn)

export function createPhone(isPassing: (key: string) => boolean): Phone {
  return {
    leave: () => attempt(App.minimizeApp()),
    quit: device.platform === 'android' ? () => attempt(App.exitApp()) : null,
    keepItem(key, text) {
      // A key that `isPassing` accepts never reaches the phone's second copy, neither to be set
      // nor to be removed, so `restoreItems` gets nothing for it from here.
      if (!isPassing(key)) attempt(keepItem(key, text))
    },
    keepScreenOn: (on) => (on ? KeepAwake.keepAwake() : KeepAwake.allowSleep()),
    lockOrientation: (landscape) => attempt(ScreenOrientation.lock({ orientation: landscape ? 'landscape-primary' : 'portrait-primary' })),
    fillScreen: (on) => attempt(on ? StatusBar.hide() : StatusBar.show()),
    vibrate: () => attempt(Haptics.impact({ style: ImpactStyle.Light })),
    // False both when the launcher reports that it didn't complete and when the call itself fails.
    openOutside: (url) => AppLauncher.openUrl({ url }).then(({ completed }) => completed, () => false),
    savePicture: (picture) => saveToAlbum(picture).then(() => true, () => false),
  }
}
