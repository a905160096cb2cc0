import { native } from './native'

export interface AppVersion {
  /** Of the shell, as its store shows it and as a number. */
  versionName: string
  versionCode: number
  /** Of the code that runs in it; "" where it comes with the shell alone. */
  wgtVersion: string
}

declare module './native' {
  interface Plugins {
    /** The app's own packages: files are named by what `download` answers. */
    Updates: {
      version(): Promise<AppVersion>
      /** Rejects when the file doesn't arrive whole. */
      download(url: string): Promise<string>
      exists(path: string): Promise<boolean>
      read(path: string): Promise<ArrayBuffer>
      remove(path: string): Promise<void>
      /** Code takes effect with a restart; for a new shell the system asks the user. */
      install(path: string): Promise<void>
      clearWebCache(): Promise<void>
      restart(): void
      /** In this store if one is given, else in any. */
      openStore(url: string, store?: string): Promise<void>
    }
  }
}

/** Starts the app anew; memory is gone then. */
export function restartApp(): void {
  const updates = native('Updates')
  if (updates) updates.restart()
  else location.reload()
}
