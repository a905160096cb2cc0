/** Starts the app anew; memory is gone then. */
export function restartApp(): void {
  location.reload()
}
