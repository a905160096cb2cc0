/*
 * Plays the Android side of Capacitor while the browser is the web view. open puts Capacitor's
 * native bridge into the page; a plugin call then goes from androidBridge.postMessage through the
 * phoneCalled binding to hear, which records it, looks up an answer and returns it as JSON. Events
 * take the other way, through tell. Preferences and files live in this object and not in the
 * browser, so they outlast a reload or an emptied web view. pressBack reaches the app only after
 * open has set the page and the app has begun to listen.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { askDev, openApp, serviceAddress, type OpenApp } from '../app'
import { addressFollows } from '../taps'
import { readPlugins } from './plugins'

declare global {
  interface Window {
    phoneCalled(call: string): Promise<string>
    androidBridge: { postMessage(call: string): void; onmessage?(event: { data: string }): void }
  }
}

interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, unknown>
}

interface PhoneOptions {
  /** http, as for a service that isn't encrypted. */
  scheme?: 'http' | 'https'
  /** Another address of the test's service. */
  service?: string
  prepare?(context: BrowserContext): Promise<unknown>
}

const root = path.resolve(import.meta.dirname, '../..')
const bridge = readFileSync(path.join(root, 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js'), 'utf8')

/** What the shell's own side of the bridge is: runs in the page before it begins. */
function connect({ service }: { service: string }): void {
  // open copies this function into the page as text, so it may use only its argument and what the
  // page itself has.
  window.kitService = service
  Object.assign(window, { WEBVIEW_SERVER_URL: location.origin })
  window.androidBridge = {
    // An empty answer, as addListener gets, is not handed to the bridge.
    postMessage: (call) => void window.phoneCalled(call).then((data) => data && window.androidBridge.onmessage?.({ data })),
  }
  // A call that no plugin has is a fault, also where somebody catches it.
  Object.defineProperty(Error.prototype, 'code', {
    // Assigning code to an error without such a property of its own lands here. Defining it on the
    // error keeps it readable afterwards, and the report from a timer comes out even when the
    // error itself is caught.
    set(value) {
      Object.defineProperty(this, 'code', { value, writable: true })
      if (value === 'UNIMPLEMENTED') setTimeout(() => console.error(this.message))
    },
  })
}

/** An Android phone around the built app: everything but the web view. It outlives the app's runs. */
export class FakePhone {
  readonly preferences = new Map<string, string>()
  readonly files = new Map<string, Buffer>()
  /** What the app had the phone do, as "Plugin.method". */
  readonly calls: string[] = []
  /** The newest call of each method. */
  readonly asked = new Map<string, Record<string, unknown>>()
  /**
   * A change tells the app nothing by itself; it shows at the next Network.getStatus.
   */
  online = true
  version = 1
  /**
   * Keyed by plugin and event, as App.backButton, and holding the callback ids that the page sent
   * when it began to listen.
   */
  private readonly listeners = new Map<string, Set<string>>()
  private page: Page | null = null

  /**
   * A method without an entry succeeds with empty data, and one that throws becomes a failed call.
   * Answers must be there at once: hear writes them straight into JSON, where a promise would turn
   * into {}.
   */
  private readonly answers: Record<string, (options: Record<string, unknown>) => unknown> = {
    'App.getInfo': () => ({ name: 'Zanqo象棋', id: 'example.xiangqi', version: `${this.version}.0`, build: String(this.version) }),
    'Device.getInfo': () => ({ model: 'M1', manufacturer: 'maker', osVersion: '14', platform: 'android', operatingSystem: 'android' }),
    'Device.getId': () => ({ identifier: 'a1' }),
    'Network.getStatus': () => ({ connected: this.online, connectionType: this.online ? 'wifi' : 'none' }),
    'AppLauncher.openUrl': () => ({ completed: true }),
    'Preferences.keys': () => ({ keys: [...this.preferences.keys()] }),
    'Preferences.get': ({ key }) => ({ value: this.preferences.get(String(key)) ?? null }),
    'Preferences.set': ({ key, value }) => void this.preferences.set(String(key), String(value)),
    'Preferences.remove': ({ key }) => void this.preferences.delete(String(key)),
    'Media.getAlbumsPath': () => ({ path: '/media' }),
    'Filesystem.getUri': (options) => ({ uri: place(options) }),
    'Filesystem.stat': (options) => {
      // Folders exist only as beginnings of file names, so an empty one is no folder, and the next
      // line throws for it.
      if (this.below(options).length > 0) return { type: 'directory', size: 0 }
      return { type: 'file', size: this.file(options).length }
    },
    'Filesystem.readdir': (options) => ({ files: this.below(options).map((name) => ({ name: name.split('/')[0] })) }),
    'Filesystem.rmdir': (options) => {
      for (const name of this.below(options)) this.files.delete(`${place(options)}/${name}`)
    },
    'Filesystem.writeFile': (options) => void this.files.set(place(options), Buffer.from(String(options.data), 'base64')),
    'Filesystem.appendFile': (options) => void this.files.set(place(options), Buffer.concat([this.file(options), Buffer.from(String(options.data), 'base64')])),
    'Filesystem.deleteFile': (options) => {
      // Called only for its error, so that deleting what isn't there fails.
      this.file(options)
      this.files.delete(place(options))
    },
    'Filesystem.downloadFile': (options) => void this.files.set(place(options), Buffer.from(String(options.url))),
    'FileOpener.open': ({ filePath }) => void this.file({ path: filePath }),
  }

  /** As this seeded person did in an earlier run. */
  async signIn(uid: number): Promise<void> {
    this.preferences.set('userinfo', JSON.stringify(await askDev<object>(await serviceAddress(), 'login', { uid })))
  }

  /** Starts the app on it. */
  async open(route = '', { scheme = 'http', service, prepare }: PhoneOptions = {}): Promise<OpenApp> {
    const settings = { service: service ?? (await serviceAddress()) }
    const app = await openApp(route && `/#${route}`, {
      address: `${scheme}://localhost`,
      prepare: async (context) => {
        await context.grantPermissions(['local-network-access'])
        await context.exposeBinding('phoneCalled', (_source, call: string) => this.hear(JSON.parse(call)))
        // An init script runs in each frame and at each load, so the condition keeps the bridge
        // out of inner frames and other hosts. connect goes first, since the bridge looks for
        // androidBridge when it starts; the headers come last, since the bridge creates Capacitor.
        await context.addInitScript(`if (window === top && location.hostname === 'localhost') {
          (${connect})(${JSON.stringify(settings)});
          ${bridge}
          Capacitor.PluginHeaders = ${JSON.stringify(readPlugins())}
        }`)
        await context.route(/^https?:\/\/localhost\//, (request) => {
          const { pathname } = new URL(request.request().url())
          const file = this.files.get(pathname.replace(/^\/_capacitor_file_/, 'file://'))
          if (file) return request.fulfill({ body: file, contentType: 'video/mp4' })
          // A path without an extension is taken for a page of the app and gets index.html.
          return request.fulfill({ path: path.join(root, 'dist-test', path.extname(pathname) ? pathname : 'index.html') })
        })
        // Runs last, because Playwright tries the newest matching route first, so a test can take
        // over requests from the route above.
        await prepare?.(context)
      },
    })
    this.page = app.page
    return app
  }

  /** The system ends the app and empties its web view. */
  async emptyWebView(): Promise<void> {
    if (!this.page) return
    // Has to be read before the page leaves for about:blank. Leaving first also keeps the running
    // app from filling its storage again after the clearing.
    const { origin } = new URL(this.page.url())
    await this.page.goto('about:blank')
    const browser = await this.page.context().newCDPSession(this.page)
    await browser.send('Storage.clearDataForOrigin', { origin, storageTypes: 'local_storage' })
    await browser.detach()
  }

  async pressBack(): Promise<void> {
    if (this.page) await addressFollows(this.page)
    await this.tell('App', 'backButton', { canGoBack: true })
  }

  private async tell(plugin: string, event: string, data: object): Promise<void> {
    for (const callbackId of this.listeners.get(`${plugin}.${event}`) ?? []) {
      // Has the form of one more answer to the addListener call, and save keeps the callback for
      // the next event.
      const message = JSON.stringify({ callbackId, pluginId: plugin, methodName: 'addListener', success: true, save: true, data })
      await this.page?.evaluate((text) => window.androidBridge.onmessage?.({ data: text }), message)
    }
  }

  /** How often the app has asked for it. */
  count(method: string): number {
    return this.calls.filter((call) => call === method).length
  }

  private hear({ callbackId, pluginId, methodName, options }: Call): string {
    const method = `${pluginId}.${methodName}`
    // Noted before the answer is sought, so calls that fail count too.
    this.calls.push(method)
    this.asked.set(method, options)
    if (methodName === 'addListener') {
      const event = `${pluginId}.${options.eventName}`
      this.listeners.set(event, (this.listeners.get(event) ?? new Set()).add(callbackId))
      return ''
    }
    const about = { callbackId, pluginId, methodName }
    try {
      return JSON.stringify({ ...about, success: true, data: this.answers[method]?.(options) ?? {} })
    } catch (error) {
      return JSON.stringify({ ...about, success: false, error: { message: String(error) } })
    }
  }

  /** What lies in this folder, by the rest of its path. */
  private below(options: Record<string, unknown>): string[] {
    // The slash at the end keeps folder 22 from taking in the files of a folder 221.
    const folder = `${place(options)}/`
    return [...this.files.keys()].filter((name) => name.startsWith(folder)).map((name) => name.slice(folder.length))
  }

  private file(options: Record<string, unknown>): Buffer {
    const file = this.files.get(place(options))
    if (!file) throw new Error(`There is no ${place(options)}`)
    return file
  }
}

function place({ path: name, directory }: Record<string, unknown>): string {
  return directory === undefined ? String(name) : `file:///${directory}/${name}`
}
