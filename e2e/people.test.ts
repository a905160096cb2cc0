/*
 * Two signed-in people write to each other through the app's pages and the test's service.
 * beforeAll opens both apps, and the tests share them and run in order: the first leaves messages
 * and counters behind, the second blocks one person and then compares the error lists of both
 * apps. Elements are found by their Chinese labels, so a changed label stops the step that waits
 * for it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openAs, serviceAddress, type OpenApp } from './app'

let one: OpenApp
let other: OpenApp

async function go({ page }: OpenApp, path: string): Promise<void> {
  // An address that differs only in its hash would keep the loaded page with its state, so the
  // blank page in between forces a fresh start of the app.
  await page.goto('about:blank')
  await page.goto(`${await serviceAddress()}/#${path}`)
}

beforeAll(async () => {
  one = await openAs(1001, '/pages/tabs/world')
  other = await openAs(1003, '/pages/tabs/world')
})

afterAll(async () => {
  await one?.close()
  await other?.close()
})

const said = ({ page }: OpenApp) => page.locator('article .content')
const write = async ({ page }: OpenApp, text: string) => {
  await page.getByLabel('说点什么…').fill(text)
  await page.getByRole('button', { name: '发送', exact: true }).tap()
}

it('brings texts, pictures and cards to the other once each, and counts what waits', async () => {
  await go(one, '/pages/tabs/world')
  await one.page.getByRole('button', { name: '消息，30条未读' }).waitFor()
  await go(other, '/pages/user/profile?infoUid=1001')
  await other.page.getByRole('button', { name: '私信' }).tap()
  await write(other, '<b>你好</b>')
  await one.page.getByRole('button', { name: '消息，31条未读' }).tap()
  const chat = one.page.getByRole('button', { name: /^当头一炮/ })
  // One message already waited in this chat, so the new one makes 2 here, while the total went
  // from 30 to 31.
  await chat.getByLabel('2条未读').waitFor()
  await chat.tap()
  await expect.poll(() => said(one).allTextContents()).toEqual(['周末的棋社活动你来吗？', '<b>你好</b>'])

  await one.page.getByRole('button', { name: '表情' }).tap()
  await one.page.getByRole('button', { name: '😎' }).tap()
  await one.page.getByRole('button', { name: '发送', exact: true }).tap()
  await other.page.getByRole('img', { name: '😎' }).waitFor()
  const pick = async (buffer: Buffer) => {
    await other.page.getByRole('button', { name: '更多' }).tap()
    const [chooser] = await Promise.all([other.page.waitForEvent('filechooser'), other.page.getByRole('button', { name: '照片' }).tap()])
    await chooser.setFiles({ name: '棋盘.png', mimeType: 'image/png', buffer })
  }
  // Bytes that are no picture must end in the notice and add no message. The count of 4 below
  // proves it: two texts, the face and the screenshot.
  await pick(Buffer.from('no picture'))
  await other.page.getByText('图片读取失败').waitFor()
  await pick(await other.page.screenshot())
  await expect.poll(() => said(one).count()).toBe(4)
  expect(await said(other).count()).toBe(4)

  // The panel with the faces first, then the chat.
  await one.page.goBack()
  await one.page.getByRole('button', { name: '😎' }).waitFor({ state: 'detached' })
  await one.page.goBack()
  await one.page.getByRole('button', { name: /^当头一炮/ }).getByText('[图片]').waitFor()
  // The label is matched in part, so an unread count with whatever number before it would be
  // found.
  expect(await one.page.getByRole('button', { name: /^当头一炮/ }).getByLabel('条未读').count()).toBe(0)
  await one.page.goBack()
  // Reading the 2 took the total from 31 to 29; the face and the picture came into the open chat
  // and add nothing.
  await one.page.getByRole('button', { name: '消息，29条未读' }).waitFor()
})

it('keeps a blocked person from writing, and shows him his words with the reason', async () => {
  await go(one, '/pages/user/profile?infoUid=1003')
  await one.page.getByRole('button', { name: '拉黑' }).tap()
  await one.page.getByRole('dialog').getByRole('button', { name: '拉黑' }).tap()
  await one.page.getByRole('button', { name: '取消拉黑' }).waitFor()
  await go(other, '/pages/messages/chat?friendid=1001&type=user')
  await other.page.getByLabel('说点什么…').fill('在吗')
  await other.page.getByLabel('说点什么…').press('Enter')
  await other.page.getByText('对方拒收您的私信').waitFor()
  expect(await said(other).last().textContent()).toBe('在吗')
  await other.page.getByRole('button', { name: '重发' }).waitFor()
  expect([one.errors, other.errors]).toEqual([[], []])
})
