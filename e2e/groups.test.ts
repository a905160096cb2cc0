/*
 * Plays a group chat between two browser apps, signed in as 1001 and 1002, while a bare client
 * speaks as 1003, and compares the messages that the pages show. `beforeAll` opens all three and
 * both tests share them. The second test goes on from where the first left 1002, in the chat of
 * lesson 22 with its messages, so the order of the tests matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { normalizeShareCard, serializeShareCard } from '@/core/protocol/share-card'
import { Client } from '../service/testing/client'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'

const group = (channel: number) => `/pages/lesson/group-chat?channel=${channel}`

/** Somebody without a screen. */
let third: Client
let one: OpenApp
let other: OpenApp

beforeAll(async () => {
  third = new Client(await serviceAddress())
  await third.enterAs(1003)
  one = await openAs(1001, '/pages/lesson/detail?id=22')
  other = await openAs(1002, group(22))
})
afterAll(() => third.close())

const say = async (words: readonly string[], creatorID = 22, msgType = 1) => {
  // Each send is awaited before the next, so the messages reach the service in the order of
  // `words`, which the exact comparisons rely on.
  for (const content of words) await third.request('game.gameHandler.sendGroupChatMessage', { msgType, groupType: 'lesson', creatorID, content })
}
const openGroup = async ({ page }: OpenApp) => {
  await page.getByRole('button', { name: '咨询' }).tap()
  await page.getByText('课程交流群').tap()
}
const write = async ({ page }: OpenApp, text: string) => {
  await page.getByLabel('说点什么…').fill(text)
  await page.getByRole('button', { name: '发送', exact: true }).tap()
}
/** On the page on top. */
const said = ({ page }: OpenApp) => page.locator('[data-page]:not([inert]) article .content').allTextContents()
const words = (name: string, count: number) => Array.from({ length: count }, (_, index) => `${name}${index + 1}`)

it('shows the talk about a course to each of its people once and in order, whatever their network does', async () => {
  await openGroup(one)
  await one.page.getByText('还没有消息，来聊两句～').waitFor()
  await write(one, '100% <b>有人吗</b>')
  const all = ['100% <b>有人吗</b>']
  await expect.poll(() => said(other)).toEqual(all)
  await write(other, '在')
  all.push('在')
  await expect.poll(() => said(one)).toEqual(all)

  // These 20 messages are sent while 1002 is cut off, so the page has to fetch what it missed once
  // it is back. The full comparison also fails on a message shown twice or out of place.
  await other.context.setOffline(true)
  await askDev(await serviceAddress(), 'drop', { uid: 1002 })
  await say(words('离线', 20))
  await other.context.setOffline(false)
  all.push(...words('离线', 20))
  await expect.poll(() => said(other)).toEqual(all)

  // Reload and sending run side by side, so a message may come before, during or after the loading
  // of the page.
  await Promise.all([other.page.reload(), say(words('重载', 20))])
  all.push(...words('重载', 20))
  // The reloaded page is held only to the last 18 messages, 重载3 to 重载20. The app that did not
  // reload must still show all 2 + 20 + 20 = 42.
  await expect.poll(async () => (await said(other)).slice(-18)).toEqual(all.slice(-18))
  await expect.poll(() => said(one)).toEqual(all)
})

it('listens to the group that is seen', async () => {
  const card = normalizeShareCard({ kind: 'lesson', id: 23, title: '另一门课' })
  await say([serializeShareCard(card)], 22, 10)
  await other.page.getByRole('button', { name: '另一门课' }).tap()
  await openGroup(other)
  await other.page.getByText('还没有消息，来聊两句～').waitFor()
  // The message for 22 goes out first, so if the page took it in, it would stand before the one
  // for 23 and break the comparison.
  await say(['这里是二十二'])
  await say(['这里是二十三'], 23)
  await expect.poll(() => said(other)).toEqual(['这里是二十三'])
  // The covered page must not take the connection back for its own group.
  await askDev(await serviceAddress(), 'drop', { uid: 1002 })
  await say(['还在吗'], 23)
  await expect.poll(() => said(other)).toEqual(['这里是二十三', '还在吗'])
  await other.page.waitForTimeout(500)
  await say(['在的'], 23)
  await expect.poll(() => said(other)).toEqual(['这里是二十三', '还在吗', '在的'])

  await other.page.goBack()
  await other.page.getByRole('button', { name: '咨询' }).waitFor()
  await other.page.goBack()
  // Only the last message is compared here. It was sent to 22 while that page was covered, so the
  // page has to catch up on its return.
  await expect.poll(async () => (await said(other)).at(-1)).toBe('这里是二十二')
  await say(['欢迎回来'])
  await expect.poll(async () => (await said(other)).at(-1)).toBe('欢迎回来')

  await other.page.evaluate((path) => (location.hash = path), group(777))
  await other.page.getByText('群聊不存在').waitFor()
  expect([one.errors, other.errors.filter((text) => !text.includes('ERR_INTERNET_DISCONNECTED'))]).toEqual([[], []])
})
