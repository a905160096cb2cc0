import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { io } from 'socket.io-client'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { isPlainObject } from '@/core/json'
import { toast } from '@/kit/dialogs'
import { relaunch } from '@/kit/pages'
import { clientConfig } from '@/utils/client-config'
import { readStoredUserinfo, sessionState, writeStoredUserinfo } from '@/utils/session'
import { requestFrame } from './network/connection/request-frame'
import { subscribeResumed } from './network/connection/resumed'
import { getRuntimeConfig } from './network/connection/runtime-config'
import * as app from './wiring'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn(), showLoading: vi.fn(), hideLoading: vi.fn() }))
vi.mock('@/kit/pages', () => ({ firstPageSeen: async () => {}, relaunch: vi.fn(() => Promise.resolve()) }))

// The whole network layer against the real service: what one of them changes alone breaks here.
const dataDir = mkdtempSync(path.join(tmpdir(), 'wiring-'))
const resumed = vi.fn()
let service: ChildProcess
let url = ''

async function startService(port: string): Promise<void> {
  const env = { ...process.env, PORT: port, DATA_DIR: dataDir, DEV: '1', QUIET: '' }
  service = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] })
  const [line] = await once(service.stdout ?? service, 'data')
  url = String(line).split('\n')[0]!.trim()
}

async function killService(): Promise<void> {
  service.kill('SIGKILL')
  await once(service, 'exit')
}

async function dev(helper: string, fields: object): Promise<unknown> {
  const reply = await fetch(`${url}/dev/${helper}`, { method: 'POST', body: JSON.stringify(fields) })
  const answer: unknown = await reply.json()
  return isPlainObject(answer) ? answer.data : null
}

beforeAll(async () => {
  await startService('0')
  app.buildSharedObjects({ config: { ...clientConfig, discoverUrl: `${url}/discover` } })
  subscribeResumed(resumed)
})

afterAll(async () => {
  app.dropSocketConnection()
  await killService()
  rmSync(dataDir, { recursive: true })
})

it('finds its service, signs in as a guest and enters', async () => {
  app.bootstrapNetwork()
  await expect.poll(() => getRuntimeConfig().connectorPort).toBe(Number(new URL(url).port))
  const login = await app.authService.login({ type: 'yk', uuid: 'a-phone', uniacid: 23 })
  expect(login).toMatchObject({ errno: 0, data: { userinfo: { usertype: 'yk', uniacid: 23 } } })
  await app.ensureSocketConnected()
  expect(await app.accountService.getSelfSetting()).toMatchObject({ sound: 1 })
  expect(sessionState).toMatchObject({ connected: true, uid: readStoredUserinfo()?.uid })
  expect((await app.loadCommonData({ force: true })).strengthList.length).toBeGreaterThan(0)
})

it('comes back by itself after the service was killed, and hears its pushes again', async () => {
  await killService()
  await expect.poll(() => sessionState.connected).toBe(false)
  await startService(new URL(url).port)
  await expect.poll(() => resumed).toHaveBeenCalledTimes(1)
  const heard = vi.fn()
  app.socketClient.on('onMsg_check', heard)
  await dev('push', { uid: sessionState.uid, name: 'onMsg_check', data: 5 })
  await expect.poll(() => heard).toHaveBeenCalledExactlyOnceWith({ errno: 0, message: '', data: 5 })
})

it('comes back by itself when the transport is cut', async () => {
  await dev('drop', { uid: sessionState.uid })
  await expect.poll(() => resumed).toHaveBeenCalledTimes(2)
  expect(app.connectionManager.isEntered()).toBe(true)
  expect(await app.probeConnectionFromPage()).toBe('ok')
})

it('can’t act as somebody else, whatever it writes into its requests', async () => {
  const own = readStoredUserinfo()
  writeStoredUserinfo(own && { ...own, uid: 1001 })
  expect(await app.authService.enterByStoredUser()).toMatchObject({ errno: 50002 })
  writeStoredUserinfo(own)
})

it('leaves for the login page when the account signs in elsewhere', async () => {
  const elsewhere = await dev('login', { uid: sessionState.uid })
  const other = io(url, { transports: ['websocket'], forceNew: true })
  other.emit('message', requestFrame(1, 'connector.entryHandler.enter', elsewhere))
  await expect.poll(() => sessionState.uid).toBe(null)
  // A page that asks now says nothing of it: it is about to close.
  await expect(app.ensureSocketConnected()).rejects.toThrow('login')
  expect(relaunch).toHaveBeenCalledWith('/pages/login/index')
  other.disconnect()
  expect(toast).toHaveBeenCalledExactlyOnceWith('账号在其他地方登录', { ms: 2000 })
  expect([readStoredUserinfo(), sessionState.uid, sessionState.connected]).toEqual([null, null, false])
})
