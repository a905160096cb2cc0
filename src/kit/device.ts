import { phone } from './phone'
import { appArea } from './screen/area'

export { onResize } from './screen/area'
export { network, onNetwork, type NetworkState } from './network-state'
export { lockOrientation } from './screen/orientation'

export interface DeviceFacts {
  runtime: 'app' | 'web'
  /** The shell, not the system of a browser. */
  platform: 'android' | 'ios' | 'web'
  osVersion: string
  brand: string
  model: string
  tablet: boolean
  id: string
  /** The id under which an earlier kind of this app knew the device; no browser has one. */
  legacyId: string
  appVersion: string
  channel: string
  userAgent: string
}

declare global {
  interface Window {
    /** Filled by a test before the page loads: the facts of another phone. */
    kitDevice?: Partial<DeviceFacts>
    /** Filled by a test before the page loads: the service of a phone's app. */
    kitService?: string
    /** Set by a test, whose machine may be busy: toasts stay until the next tap, and calls have all the time there is. */
    kitIsPatient?: boolean
    /** The shell of a phone's app puts it there before the page begins. */
    Capacitor?: { getPlatform(): string }
  }
}

export function isPatient(): boolean {
  return __TEST_HOOKS__ && typeof window !== 'undefined' && window.kitIsPatient === true
}

const userAgent = typeof navigator === 'undefined' ? '' : navigator.userAgent
// Builds for browsers leave it out.
const shell = (__TEST_HOOKS__ || import.meta.env.VITE_SERVICE) && typeof window !== 'undefined' ? window.Capacitor?.getPlatform() : undefined
const platform = shell === 'android' || shell === 'ios' ? shell : 'web'

const facts: DeviceFacts = {
  runtime: platform === 'web' ? 'web' : 'app',
  platform,
  osVersion: /(?:Android|iPhone OS|CPU OS|Mac OS X|Windows NT) ([\d._]+)/.exec(userAgent)?.[1]?.replaceAll('_', '.') ?? '',
  brand: '',
  model: /Android [\d.]+; ([^;)]+?)(?: Build|[;)])/.exec(userAgent)?.[1] ?? /iPhone|iPad|Macintosh/.exec(userAgent)?.[0] ?? '',
  tablet: /iPad|Android(?!.*Mobile)/.test(userAgent),
  id: '',
  legacyId: '',
  appVersion: '',
  channel: '',
  userAgent,
  ...(__TEST_HOOKS__ && typeof window !== 'undefined' && window.kitDevice),
}

/** Fixed for the run from `openKit` on; "" is unknown. */
export const device: Readonly<DeviceFacts> = facts

/** For a phone's shell, which has to be asked. */
export function learnDevice(more: Partial<DeviceFacts>): void {
  Object.assign(facts, more)
}

export interface WindowInfo {
  width: number
  height: number
  screenWidth: number
  screenHeight: number
  pixelRatio: number
  safeTop: number
  safeBottom: number
}

/** Sizes of the app's own area in px, measured at each call; 0 is unknown. */
export function windowInfo(): WindowInfo {
  const area = appArea()
  if (!area) return { width: 0, height: 0, screenWidth: 0, screenHeight: 0, pixelRatio: 0, safeTop: 0, safeBottom: 0 }
  const { clientWidth: width, clientHeight: height } = area
  const style = getComputedStyle(area)
  const inset = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 0
  return {
    width,
    height,
    screenWidth: width,
    screenHeight: height,
    pixelRatio: window.devicePixelRatio,
    safeTop: inset('--safe-top'),
    safeBottom: inset('--safe-bottom'),
  }
}

/** Short; browsers without a motor, or before the first touch, do nothing. */
export function vibrate(): void {
  if (phone) return phone.vibrate()
  if (typeof navigator !== 'undefined' && navigator.userActivation?.hasBeenActive) navigator.vibrate?.(15)
}

/** The service of a phone's app, which brings its pages along; "" where the service itself sent the page. */
export const remoteService: string = (__TEST_HOOKS__ && typeof window !== 'undefined' && window.kitService) || (import.meta.env.VITE_SERVICE ?? '')

/** Where the app's service answers, "" where none sent the page. */
export const pageOrigin = remoteService || (typeof location !== 'undefined' && location.protocol.startsWith('http') ? location.origin : '')

/** Settings of this launch, in development builds only. */
export function launchQuery(): Record<string, string> {
  if (!__TEST_HOOKS__ || typeof location === 'undefined') return {}
  return Object.fromEntries(new URLSearchParams(location.search))
}
