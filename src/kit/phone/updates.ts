/*
 * Replaces the Android app by a whole package: `download` puts it in the cache directory and
 * answers its full URI, which `exists`, `remove` and `install` take as it is, without a directory.
 * Calls that deal with code alone reject through `noCode`.
 */
import { FileOpener } from '@capacitor-community/file-opener'
import { App } from '@capacitor/app'
import { AppLauncher } from '@capacitor/app-launcher'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { Plugins } from '../native'

/** Code comes with a new shell only. */
const noCode = () => Promise.reject(new Error('This app can replace itself as a whole only'))

export const updates: Plugins['Updates'] = {
  async version() {
    const { version, build } = await App.getInfo()
    // A build of "120" gives 120; one that isn't a number, such as "1.2.3", gives 0 rather than
    // NaN.
    return { versionName: version, versionCode: Number(build) || 0, wgtVersion: '' }
  },

  /** By the system: the page itself may read what its own service sends, and a package is too large for its memory. */
  async download(url) {
    const path = `update-${Date.now()}.apk`
    try {
      await Filesystem.downloadFile({ url, path, directory: Directory.Cache })
      return (await Filesystem.getUri({ path, directory: Directory.Cache })).uri
    } catch (error) {
      // Removes what a broken download left behind. Its own failure is swallowed, so that the
      // caller gets the first error.
      await Filesystem.deleteFile({ path, directory: Directory.Cache }).catch(() => undefined)
      throw error
    }
  },

  exists: (path) => Filesystem.stat({ path }).then(() => true, () => false),
  read: noCode,
  remove: (path) => Filesystem.deleteFile({ path }),
  install: (path) => FileOpener.open({ filePath: path, contentType: 'application/vnd.android.package-archive' }),
  clearWebCache: noCode,
  restart: () => location.reload(),

  async openStore(url, store) {
    // Thrown before anything opens: a named store can't be honoured here.
    if (store) throw new Error('Android chooses the store')
    if (!(await AppLauncher.openUrl({ url })).completed) throw new Error('There is no store')
  },
}
