/** What the shell of a phone's app does where a browser has a way of its own, or none. */
export interface Phone {
  /** The app goes behind the others, as it is. */
  leave(): void
  /** The app ends. Null: the system doesn't allow it. */
  quit: (() => void) | null
  /** Null: forgotten. */
  keepItem(key: string, text: string | null): void
  keepScreenOn(on: boolean): Promise<void>
  lockOrientation(landscape: boolean): void
  /** Without the bar of clock and battery. */
  fillScreen(on: boolean): void
  vibrate(): void
  /** False: nothing on the phone opens it. */
  openOutside(url: string): Promise<boolean>
  /** False: it isn't there, mostly because the user doesn't allow it. */
  savePicture(picture: Blob): Promise<boolean>
}

/** Null in a browser; `openKit` brings it. */
export let phone: Phone | null = null

export function setPhone(shell: Phone): void {
  phone = shell
}
