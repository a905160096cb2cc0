import { App } from '@capacitor/app'
import { Device } from '@capacitor/device'
import { Keyboard } from '@capacitor/keyboard'
import { Network, type ConnectionStatus } from '@capacitor/network'
import { StatusBar } from '@capacitor/status-bar'
import { bringFiles } from '@/kit/files/files'
import { reportKeyboard } from '@/kit/screen/keyboard'
import { device, learnDevice } from '../device'
import { bringPlugins } from '../native'
import { mobileNetwork, tellNetwork } from '../network-state'
import { pressBack } from '../pages/browser-history'
import { setPhone } from '../phone'
import { phoneFiles } from './files'
import { restoreItems } from './items'
import { createPhone } from './shell'
import { updates } from './updates'

/** Only a phone's app loads this. What its shell refuses to tell stays as the web view guesses it. */
export async function openPhone(isPassing: (key: string) => boolean): Promise<void> {
  bringPlugins({ Updates: updates })
  bringFiles(phoneFiles)
  await Promise.all([restoreItems(), learnFacts(), followNetwork(), followKeyboard(), fitAndroid()].map((step) => step.catch(console.warn)))
  setPhone(createPhone(isPassing))
}

async function learnFacts(): Promise<void> {
  const [{ model, manufacturer, osVersion }, { identifier }, { version }] = await Promise.all([Device.getInfo(), Device.getId(), App.getInfo()])
  // A tablet of this kind calls itself a computer.
  const tablet = device.tablet || model.startsWith('iPad')
  learnDevice({ brand: manufacturer, model, osVersion, tablet, id: identifier, appVersion: version })
}

async function followNetwork(): Promise<void> {
  // `connected` asks for the internet: a service in the same network needs none.
  const tell = ({ connectionType: type }: ConnectionStatus) =>
    tellNetwork({ online: type !== 'none', type: type === 'cellular' ? mobileNetwork() : type })
  await Network.addListener('networkStatusChange', tell)
  tell(await Network.getStatus())
}

/** Android makes the window smaller. */
async function followKeyboard(): Promise<void> {
  if (device.platform !== 'ios') return
  await Keyboard.addListener('keyboardWillShow', ({ keyboardHeight }) => reportKeyboard(keyboardHeight))
  await Keyboard.addListener('keyboardWillHide', () => reportKeyboard(0))
}

async function fitAndroid(): Promise<void> {
  if (device.platform !== 'android') return
  await App.addListener('backButton', pressBack)
  // Its web view doesn't tell pages how high the bar is.
  await StatusBar.setOverlaysWebView({ overlay: false })
}
