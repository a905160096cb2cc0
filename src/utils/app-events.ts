/**
 * Two event names, each typed in `AppEvents` as carrying no payload.
 */
export const eventAppResumed = 'app:resumed'
export const eventAppHidden = 'app:hidden'

declare module '@/kit/events' {
  interface AppEvents {
    'app:resumed': undefined
    'app:hidden': undefined
  }
}
