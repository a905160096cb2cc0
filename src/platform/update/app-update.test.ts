/*
 * Runs the updater against a simulated phone and a stubbed `fetch`, from the service's answer to
 * download, install and restart. The phone keeps its clock, files and installed version while each
 * launch builds a new updater, so what one launch stores the next one finds. Signatures are real
 * ones, made with a key pair generated here, so changed bytes fail the actual check. Most tests
 * set what the service offers, launch, and compare the steps recorded in `did`.
 */
import { createPrivateKey, generateKeyPairSync, sign } from 'node:crypto'
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { itemKeys, removeItem } from '@/kit/storage'
import type { AppVersion } from '@/kit/updates'
import { clientConfig } from '@/utils/client-config'
import type { queueModal } from '@/utils/modal-queue'
import { AppUpdate } from './app-update'
import { compareVersions, normalizeVersionCode } from './app-version'

/**
 * One page that stays the same, so code that watches the page stack has something steady to look
 * at.
 */
const page = vi.hoisted(() => [{ route: 'pages/tabs/play' }])
vi.mock('@/kit/pages', () => ({ getPages: () => page }))

const { publicKey, privateKey } = generateKeyPairSync('ec', {
  namedCurve: 'P-256', publicKeyEncoding: { type: 'spki', format: 'der' }, privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
})
/**
 * The same signature can be written as DER or as two plain numbers of fixed length; Node makes DER
 * unless told otherwise.
 */
const signed = (bytes: string, dsaEncoding: 'der' | 'ieee-p1363' = 'der') =>
  sign('sha256', Buffer.from(bytes), { key: createPrivateKey(privateKey), dsaEncoding }).toString('base64')

const host = 'https://updates.example'
const config = { ...clientConfig, isDev: false, appUpdateUrl: '/update?i=23', updateHost: 'updates.example', updatePublicKey: publicKey.toString('base64') }
const code = { versionName: '1.0', versionCode: 1, wgtVersion: '1.0.2', wgtUrl: `${host}/app/wgt/2.wgt`, wgtSign: signed('new code') }
const shell = { versionName: '2.0', versionCode: 2, pkgUrl: `${host}/2.apk` }

/** A phone whose app ends and starts again, and the service that it asks. */
class Phone {
  readonly clock = new ManualClock()
  readonly asked: { title?: string | null; showCancel?: boolean | null }[] = []
  readonly toasts: string[] = []
  readonly did: string[] = []
  installed: AppVersion = { versionName: '1.0', versionCode: 1, wgtVersion: '1.0.1' }
  newest: object | null = null
  /** What the address of a package brings; null is a broken line. */
  content: string | null = 'new code'
  installs = true
  answer = false
  private readonly files = new Map<string, string>()
  /**
   * Has to stand below the clock: `start` reads `this.clock` at once, and fields are set from top
   * to bottom.
   */
  app = this.start()

  start(): AppUpdate {
    const ask: typeof queueModal = async (options = {}) => {
      this.asked.push(options)
      return this.answer
    }
    return new AppUpdate({
      clock: this.clock,
      config,
      platform: 'android',
      ask,
      // The functions read the phone's fields when they are called, so a test can change `answer`
      // or `content` after the app was built.
      toast: (text) => this.toasts.push(text),
      showLoading: () => {},
      hideLoading: () => {},
      track: () => {},
      isOnWifi: () => true,
      channel: () => 'direct',
      inReview: () => false,
      openMarket: async () => true,
      openStore: async () => true,
      updates: {
        version: async () => this.installed,
        download: async (url) => {
          this.did.push(`download ${url.slice(host.length)}`)
          if (this.content === null) throw new Error('line')
          this.files.set(url, this.content)
          // The address doubles as the path, so `install` can cut off the host in the same way:
          // both steps show `/app/wgt/2.wgt`.
          return url
        },
        exists: async (path) => this.files.has(path),
        read: async (path) => new TextEncoder().encode(this.files.get(path)).buffer,
        remove: async (path) => void this.files.delete(path),
        install: async (path) => {
          // Noted before the refusal, so failed attempts show up in `did` too.
          this.did.push(`install ${path.slice(host.length)}`)
          if (!this.installs) throw new Error('refused')
        },
        clearWebCache: async () => {},
        restart: () => void this.did.push('restart'),
        openStore: async () => {},
      },
    })
  }

  async launch(): Promise<string[]> {
    // Empties the list in place, so each launch returns its own steps; the copy at the end keeps
    // later steps out of that result.
    this.did.length = 0
    this.app = this.start()
    let over = false
    const run = this.app.runInBackground().finally(() => (over = true))
    // Signatures are checked off this thread: time alone doesn't bring them.
    while (!over) {
      await this.clock.advance(100)
      await new Promise((next) => setTimeout(next))
    }
    await run
    return [...this.did]
  }
}

let phone: Phone
beforeEach(() => {
  // Staged packages and the forced gate outlive an updater in storage; left there, they would leak
  // into the next test.
  for (const key of itemKeys()) removeItem(key)
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  phone = new Phone()
  // Looks at `phone.newest` on each request, so a test changes the answer by assigning it; null
  // acts as a lost connection.
  vi.stubGlobal('fetch', async () => {
    if (!phone.newest) throw new TypeError('no line')
    return new Response(JSON.stringify({ errno: 0, message: '', data: phone.newest }))
  })
})

// Missing parts count as 0, and so does a part that isn't a number: 1.0.a equals 1.0.0.
it.each([['1.10', '1.9', 1], ['1.0', '1', 0], ['1.0.a', '1.0.0', 0], ['1.0.1', '1.1', -1]] as const)('compares %s with %s', (a, b, order) => {
  expect(compareVersions(a, b)).toBe(order)
})

it.each([[100, 100], [40_012_345, 40_012_345], [1_234_567, 1_200_000], [60_012_345, 60_000_000], ['x', 0], [-3, 0]])('reads the version code %s as %s', (code, normal) => {
  expect(normalizeVersionCode(code)).toBe(normal)
})

it('fetches signed code once, and starts with it the next time', async () => {
  phone.newest = code
  expect(await phone.launch()).toEqual(['download /app/wgt/2.wgt'])
  // Installing is left to the launch after the download. Once the installed version is 1.0.2, a
  // third launch has nothing to do.
  expect(await phone.launch()).toEqual(['install /app/wgt/2.wgt', 'restart'])
  phone.installed = { ...phone.installed, wgtVersion: '1.0.2' }
  expect([await phone.launch(), phone.asked]).toEqual([[], []])
})

it.each<[string, object, string]>([
  ['of another maker', { wgtSign: signed('other code') }, 'new code'],
  ['that was changed on its way', {}, 'changed code'],
  ['without a signature', { wgtSign: undefined }, 'new code'],
  ['from another host', { wgtUrl: 'https://updates.example.org/app/wgt/2.wgt' }, 'new code'],
])('never installs code %s', async (_what, change, content) => {
  phone.newest = { ...code, ...change }
  phone.content = content
  // Two launches are needed, because code that was wrongly accepted would be installed only by the
  // second. The awaits run one after the other.
  const [first, second] = [await phone.launch(), await phone.launch()]
  // Downloading is allowed, as the bytes must be there before their signature can be checked;
  // installing or restarting isn't.
  expect([...first, ...second].filter((step) => !step.startsWith('download'))).toEqual([])
})

it('takes signatures in both common forms', async () => {
  phone.newest = { ...code, wgtSign: signed('new code', 'ieee-p1363') }
  await phone.launch()
  expect(await phone.launch()).toContain('restart')
})

it('fetches code anew that can’t be installed twice', async () => {
  phone.newest = code
  phone.installs = false
  await phone.launch()
  expect(await phone.launch()).toEqual(['install /app/wgt/2.wgt'])
  // The second failure drops the stored package, so the same launch goes on to find the update and
  // downloads it again.
  expect(await phone.launch()).toEqual(['install /app/wgt/2.wgt', 'download /app/wgt/2.wgt'])
})

it('insists on a forced update through failures, until the app is new enough', async () => {
  phone.newest = { ...shell, forced: 1 }
  phone.content = null
  expect(await phone.launch()).toEqual(['download /2.apk'])
  phone.newest = null
  // The waits grow to 60 seconds and then stay there; the fourth round proves that the last one
  // repeats.
  for (const wait of [10_000, 30_000, 60_000, 60_000]) {
    const asked = vi.fn(async () => Promise.reject(new TypeError('no line')))
    vi.stubGlobal('fetch', asked)
    // One millisecond short of the wait nothing may be asked, which pins the delay exactly.
    await phone.clock.advance(wait - 1)
    expect(asked).not.toHaveBeenCalled()
    await phone.clock.advance(1)
    await expect.poll(() => asked).toHaveBeenCalledTimes(1)
    // A real timer turn lets the failed run finish and set its next retry before the clock moves
    // on.
    await new Promise((next) => setTimeout(next))
  }
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ errno: 0, message: '', data: { ...shell, forced: 1 } })))
  phone.content = 'shell'
  phone.answer = true
  await phone.clock.advance(60_000)
  await expect.poll(() => phone.did).toContain('install /2.apk')
  expect(phone.asked).toEqual([expect.objectContaining({ title: '新版本已就绪', showCancel: false, maskClose: false })])

  // The service still offers version 2 as forced, but the phone now has it: no step, no gate to
  // resume for and no timer left.
  phone.installed = { versionName: '2.0', versionCode: 2, wgtVersion: '2.0' }
  expect(await phone.launch()).toEqual([])
  phone.app.resumeForced()
  expect([phone.did, phone.clock.pending]).toEqual([[], 0])
})

it('tells whoever asks for an update what there is', async () => {
  phone.newest = code
  // `answer` is still false here, so the question is shown and nothing is downloaded.
  await phone.app.check()
  expect(phone.asked).toMatchObject([{ title: '发现新版本', confirmText: '立即更新' }])
  phone.answer = true
  await phone.app.check()
  // No install between the two: the code is only staged, and the next start installs it.
  expect(phone.did).toEqual(['download /app/wgt/2.wgt', 'restart'])
  // The offer is now older than the installed code, which must read as up to date and not as a
  // step back.
  phone.newest = { ...code, wgtVersion: '1.0.1' }
  phone.installed = { ...phone.installed, wgtVersion: '1.0.2' }
  await phone.app.check()
  expect(phone.toasts.at(-1)).toBe('已是最新版本')
})
