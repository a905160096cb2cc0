/*
 * Lets two people talk about one shared record, each in an app of their own: 1001, who made it,
 * and 1004, who reads it. The tests run in order on the same service. The first leaves a comment
 * with two replies, and the second opens that thread, takes it apart and expects the list to be
 * back at its first count of 11.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openAs, serviceAddress, type OpenApp } from './app'

/** A record that its maker has shared, and about which people talk. */
const chessid = 31

let maker: OpenApp
let reader: OpenApp

async function go({ page }: OpenApp, path: string): Promise<void> {
  // Addresses of the app differ only behind the hash, and a change there loads no document. The
  // blank page between makes it a real start, without anything left in memory.
  await page.goto('about:blank')
  await page.goto(`${await serviceAddress()}/#${path}`)
}

beforeAll(async () => {
  maker = await openAs(1001, '/pages/tabs/world')
  reader = await openAs(1004, '/pages/tabs/world')
})

afterAll(async () => {
  await maker?.close()
  await reader?.close()
})

const said = ({ page }: OpenApp, text: string) => page.getByRole('article').filter({ hasText: text })
const write = async ({ page }: OpenApp, text: string) => {
  // The placeholder differs between a new comment, an answer to a person and a reply in a thread.
  // The last match is taken because an earlier page may still hold a field.
  await page.getByPlaceholder(/讨论吧|^@|^回复/).last().fill(text)
  await page.getByRole('button', { name: '发送', exact: true }).tap()
}

it('lets people talk about a record, and leads whoever is answered to the answer', async () => {
  // Eleven moves are shown as six rounds, since the last round has only its first half: 11 / 2,
  // rounded up.
  await go(reader, `/pages/manual/comment?chessid=${chessid}&title=${encodeURIComponent('中炮对屏风马')}&moves=11`)
  await reader.page.getByText('中炮对屏风马,6回合').waitFor()
  await reader.page.getByLabel('11条评论').waitFor()
  await write(reader, '这是六合彩')
  await reader.page.getByText('内容含有不文明或违规的词语，请修改后再发').waitFor()
  // A refused text stays in the field for its writer to change, and isn't counted: the next
  // comment makes 12, not 13.
  expect(await reader.page.getByPlaceholder('快来参与讨论吧').inputValue()).toBe('这是六合彩')
  await write(reader, '第七回合怎么走？')
  await reader.page.getByLabel('12条评论').waitFor()
  await said(reader, '第七回合怎么走？').getByRole('button', { name: '赞 0' }).tap()
  await said(reader, '第七回合怎么走？').getByRole('button', { name: '赞 1', pressed: true }).waitFor()

  await go(maker, '/pages/messages/action?type=comment')
  await maker.page.getByText('第七回合怎么走？').tap()
  await maker.page.getByText('相关回复共 0 条').waitFor()
  await write(maker, '兑车')
  await maker.page.getByText('相关回复共 1 条').waitFor()

  await go(reader, '/pages/messages/action?type=comment')
  await reader.page.getByText('：第七回合怎么走？').tap()
  await said(reader, '兑车').getByRole('button', { name: '回复' }).tap()
  const answer = reader.page.getByPlaceholder('@楚河渔翁')
  await answer.fill('谢谢')
  // The unsent answer has to outlive a reload, together with the person it is meant for, or the
  // placeholder wouldn't be found again.
  await reader.page.reload()
  expect(await answer.inputValue()).toBe('谢谢')
  await reader.page.getByRole('button', { name: '发送', exact: true }).tap()
  await reader.page.getByText('回复 楚河渔翁：谢谢').waitFor()
  expect([maker.errors, reader.errors]).toEqual([[], []])
})

it('shows in the list what happens in a thread above it', async () => {
  await go(reader, `/pages/manual/comment?chessid=${chessid}`)
  const own = said(reader, '第七回合怎么走？')
  await own.getByText('楚河渔翁：兑车').tap()
  const thread = reader.page.getByRole('dialog', { name: '评论详情' })
  await thread.getByText('相关回复共 2 条').waitFor()
  // Of the two replies one goes, which leaves 1. The first article of the dialog is the comment
  // itself, so deleting that closes the thread and takes the list from 12 to 11.
  await thread.getByRole('article').filter({ hasText: '谢谢' }).getByRole('button', { name: '删除' }).tap()
  await reader.page.getByRole('dialog', { name: '删除回复' }).getByRole('button', { name: '删除' }).tap()
  await thread.getByText('相关回复共 1 条').waitFor()
  await thread.getByRole('article').first().getByRole('button', { name: '删除' }).tap()
  await reader.page.getByRole('dialog', { name: '删除评论' }).getByRole('button', { name: '删除' }).tap()
  await thread.waitFor({ state: 'hidden' })
  await reader.page.getByLabel('11条评论').waitFor()
  expect([await own.count(), reader.errors]).toEqual([0, []])
})
