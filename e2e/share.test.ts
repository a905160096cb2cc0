/*
 * Tests the sheet that shares a card, and the addresses that are given out for others to open. All
 * tests use one app, signed in as 1001 on a page of samples, so their order matters: the first
 * three must leave that page as they found it, and the last two navigate away. What was sent is
 * read from the log of the service and not from the page.
 */
import { beforeAll, expect, it } from 'vitest'
import { shareCardTarget } from '../src/core/protocol/share-card'
import { startBoardFen } from '../src/rules/fen'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'

let app: OpenApp
const dev = async <T>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)

beforeAll(async () => {
  app = await openAs(1001, '/pages/samples/share')
})

it('says so when the sheet itself does not come, and opens it as soon as it does', async () => {
  const { page, context, errors } = app
  // Only the sheet's own code is cut off, while the page around it works. The tap after unroute
  // must ask for it again and not remember the failure.
  await context.route('**/ShareSheetPanel*', (route) => route.abort())
  const open = () => page.getByRole('button', { name: '分享名片' }).tap()
  await open()
  await page.getByText('网络不太好，请稍后重试').waitFor()
  await context.unroute('**/ShareSheetPanel*')
  await open()
  await page.getByRole('dialog', { name: '分享给' }).getByRole('button', { name: '关闭' }).tap()
  // splice empties the list that all tests share, so that the next one can expect no errors. The
  // failed load itself is expected and filtered out.
  expect(errors.splice(0).filter((text) => !/Failed to (load|fetch)/.test(text))).toEqual([])
})

it('sends a card with a line of text to friends, and nothing when the text is refused', async () => {
  const { page, errors } = app
  const sent = async () => (await dev<{ body: { type: number; friendid: string } }[]>('log', { op: 'game.gameHandler.sendChatMessage' })).map(({ body }) => `${body.friendid} ${body.type}`)
  await page.getByRole('button', { name: '分享名片' }).tap()
  for (const name of ['汉界飞霜', '当头一炮']) await page.getByRole('button', { name }).tap()
  // Spaces between the characters do not get the word through. The refusal must come before
  // anything is sent, the card included.
  await page.getByLabel('留言').fill('六 合 彩')
  await page.getByRole('button', { name: '发送(2)' }).tap()
  await page.getByText('请修改后再发').waitFor()
  expect(await sent()).toEqual([])
  await page.getByLabel('留言').fill('这是我的名片')
  await page.getByRole('button', { name: '发送(2)' }).tap()
  await page.getByText('已发送给 2 位好友').waitFor()
  // Each friend gets two messages, of type 10 and then of type 1, and the first friend has both
  // before the second gets his.
  expect([await sent(), errors]).toEqual([['1002 10', '1002 1', '1003 10', '1003 1'], []])
})

it('knows of no friends where the first page of chats has nothing but notices', async () => {
  const { page } = app
  await page.getByRole('button', { name: '分享名片' }).tap()
  await page.getByRole('button', { name: '汉界飞霜' }).waitFor()
  // By now the sheet has its friends, so the prepared list, which holds a notice and no person,
  // meets what 更多 asks for.
  await dev('fail', { op: 'game.gameHandler.getChatList', data: [{ type: 'system', content: '欢迎', noread: 0, addtime: 1 }] })
  await page.getByRole('button', { name: '更多' }).tap()
  await page.getByText('还没有私信过的棋友').waitFor()
  // The next test taps 分享名片 again, so what lies over the page has to go.
  await page.goBack()
})

it('gives out an address that opens the same thing', async () => {
  const { page, context } = app
  // Without this permission the page could not read the clipboard below.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: '分享名片' }).tap()
  await page.getByRole('button', { name: '复制链接' }).tap()
  await page.getByText('分享链接已复制').waitFor()
  const link = await page.evaluate(() => navigator.clipboard.readText())
  await page.goto(link)
  await page.locator('[data-page="pages/user/profile"]').waitFor()
  expect(new URL(page.url()).hash).toBe('#/pages/user/profile?infoUid=1001')
})

it('opens a position that was given out, with the side to move', async () => {
  const { page } = app
  // startBoardFen holds only the board; the side to move is added as " b", and has to survive the
  // way through the address.
  const { extra } = shareCardTarget({ type: 'analyse', fen: `${startBoardFen} b` })
  await page.goto(`${await serviceAddress()}/s/app?${new URLSearchParams(extra)}`)
  // Black's moves are named with other numerals.
  await page.locator('[data-page="pages/analyse/index"] .rows li').filter({ hasText: /^\d+[\d-]+\S[０-９]/ }).first().waitFor()
})
