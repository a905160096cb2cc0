import { stored } from '@/utils/stored'

// Switches of this device alone; the server never hears of them. Both are on until they are turned off.

const remindOff = stored('vip:remindOff', { read: (value) => String(value) === '1', write: (off) => (off ? '1' : '0') })
const pendantShown = stored('copper_pendant_show_v1', { read: (value) => String(value) !== '0', write: (shown) => (shown ? '1' : '0') })

export function expiryRemindEnabled(): boolean {
  return !remindOff.read()
}

export function setExpiryRemind(on: boolean): void {
  remindOff.write(!on)
}

export function isCopperPendantShown(): boolean {
  return pendantShown.read()
}

export function setCopperPendantShown(shown: boolean): void {
  pendantShown.write(shown)
}
