/*
 * Tests how the app offers a new version of its code or of its shell, inside a pretended Android
 * phone. openInShell puts that phone in place and settles what the service answers about updates;
 * standIn then writes what the app has it do into window.done, where the tests wait for it.
 * Nothing is really installed or restarted, so the page stays in use after an update.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import type { Plugins } from '@/kit/native'
import { openApp } from './app'

declare global {
  interface Window {
    /** What the app had its shell do. */
    done: string[]
  }
}

/** "new code", signed with the key whose other half is a setting of test builds. */
const wgtSign = 'MEUCIQC9WFpGwMHZn3c6tyPKXB+yj2cZQIne81tELs5q22EHyAIgUI9qXbUqC5te5YJg8fY9Z9HauXUDQXy2UhUKNfiA0+E='
/**
 * The shell's number equals that of the phone, and only the code is newer: 1.0.2 against 1.0.1.
 */
const code = { versionCode: 1, wgtVersion: '1.0.2', wgtUrl: 'https://updates.example/app/wgt/2.wgt', wgtSign }
/**
 * Here the shell itself is newer, 2 against 1, and the user may not decline.
 */
const shell = { versionCode: 2, versionName: '2.0', pkgUrl: 'https://updates.example/2.apk', forced: 1 }

/** A phone whose shell has version 1. */
function standIn() {
  // This function is sent to the browser as text and runs there, so its body can use nothing else
  // from this module. The files live only as long as the loaded page.
  const files = new Map<string, string>()
  const updates: Plugins['Updates'] = {
    version: async () => ({ versionName: '1.0', versionCode: 1, wgtVersion: '1.0.1' }),
    async download(url) {
      // The text has to stay exactly this, as wgtSign is the signature of it.
      files.set(url, 'new code')
      return url
    },
    exists: async (path) => files.has(path),
    read: async (path) => new TextEncoder().encode(files.get(path)).buffer,
    remove: async (path) => void files.delete(path),
    install: async (path) => void window.done.push(`install ${path}`),
    clearWebCache: async () => {},
    restart: () => void window.done.push('restart'),
    openStore: async (url, store) => void window.done.push(`open ${url} in ${store}`),
  }
  Object.assign(window, { done: [], kitDevice: { platform: 'android', channel: 'direct' }, kitStandIns: { Updates: updates } })
}

async function openInShell(path: string, newest: object | null) {
  const app = await openApp()
  await app.page.addInitScript(standIn)
  await answer(app.page, newest)
  // The script and the answer count from the next load on. The query makes this a real load, where
  // a new hash alone would only move the app that is already running.
  await app.page.goto(`${app.url}?shell#${path}`)
  return app
}

async function answer(page: Page, newest: object | null) {
  // The earlier answer goes first, so that a test can change its mind about what is newest.
  await page.unroute('**/update?**')
  await page.route('**/update?**', (route) => route.fulfill({ json: { errno: 0, message: '', data: newest } }))
}

it('updates when the user asks, and leads him to rate the app', async () => {
  const { page, errors, close } = await openInShell('/pages/mine/about', null)
  const press = (name: string) => page.getByRole('button', { name }).tap()
  await page.getByText('版本 1.0.1').waitFor()
  await press('检查更新')
  await page.getByText('已是最新版本').waitFor()
  await answer(page, code)
  await press('检查更新')
  await press('立即更新')
  await page.waitForFunction(() => window.done.includes('restart'))
  await press('给个好评')
  // The last entry counts, as the update has already left its own in the list.
  await page.waitForFunction(() => window.done.at(-1)?.startsWith('open market://details?id='))
  expect(errors).toEqual([])
  await close()
})

it('leaves no way around a forced update', async () => {
  const { page, errors, close } = await openInShell('/pages/tabs/play', shell)
  const dialog = page.getByRole('dialog', { name: '发现新版本' })
  await dialog.waitFor()
  await page.goBack()
  await page.keyboard.press('Escape')
  await page.touchscreen.tap(180, 60)
  // Neither back nor Escape nor a tap near the top of the screen has closed the dialog, and its
  // only button leads to the update.
  expect(await dialog.getByRole('button').allInnerTexts()).toEqual(['下载更新'])
  await dialog.getByRole('button').tap()
  await page.getByRole('button', { name: '立即安装' }).tap()
  await page.waitForFunction(() => window.done.length === 1)
  expect(errors).toEqual([])
  await close()
})
