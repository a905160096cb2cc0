import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { Client } from '../service/testing/client'
import { openApp, openAs, serviceAddress } from './app'
import { top } from './board'

const stored = { ruleHide: 1 }

async function press(page: Page, name: string | RegExp): Promise<void> {
  await page.locator(top).getByRole('button', { name, exact: true }).first().click()
}

/** In units of the board's picture, from its top left corner. */
async function tap(page: Page, ...places: [x: number, y: number][]): Promise<void> {
  const board = page.locator(`${top} .game-board`).last()
  await board.locator('canvas').first().waitFor()
  const scale = ((await board.boundingBox())?.width ?? 0) / 720
  for (const [x, y] of places) {
    await board.click({ position: { x: x * scale, y: y * scale } })
    await page.waitForTimeout(60)
  }
}

const square = (x: number, y: number, drop = 0): [number, number] => [48 + 78 * x, 59 + 78 * y + drop]
const edited = (x: number, y: number) => square(x, y, 95)
/** Where red's rooks and pawns lie while a position is set up. */
const [rook, pawn]: [number, number][] = [[48, 965], [664, 965]]

it('is a room of friends: by its number, from a position of their own, watched, and open for the next game', async () => {
  const host = await openAs(1005, '/pages/play/invite', { stored })
  await press(host.page, /^创建房间/)
  await host.page.getByRole('tab', { name: '每步加时' }).click()
  await host.page.getByLabel(/^局时/).selectOption('20分钟')
  await press(host.page, '创建')
  const number = (await host.page.locator(`${top} .number b`).textContent()) ?? ''
  expect(number).toMatch(/^[1-9]\d{5}$/)

  const friend = new Client(await serviceAddress())
  await friend.enterAs(1004)
  expect((await friend.request('game.gameHandler.joinRoom', { roomID: Number(number) })).errno).toBe(0)
  await press(host.page, '编辑局面')
  await press(host.page, '清空棋盘')
  await tap(host.page, rook, edited(0, 1), rook, edited(1, 5), pawn, edited(4, 6))
  await press(host.page, '完成')

  const guest = await openAs(1008, '/pages/play/invite', { stored })
  await guest.page.getByPlaceholder('6 位房号').fill(` ${number}7`)
  await press(guest.page, '加入')
  await guest.page.getByText('房间已满，已转为观战').waitFor()
  await guest.page.getByText('局时 20:00').first().waitFor()

  await press(host.page, '开始')
  await host.page.getByAltText('已准备').or(host.page.getByRole('button', { name: '已准备' })).first().waitFor()
  await friend.request('game.gameHandler.updateRoom', { status: 1 })
  await host.page.locator(`${top} .bottom.active`).waitFor()
  await tap(host.page, square(1, 5), square(1, 0))
  await guest.page.getByText('林老师 战胜 新来的棋友').waitFor()
  await press(guest.page, '确定')

  await press(host.page, '关闭')
  await host.page.locator(`${top} .number b`).waitFor()
  await press(host.page, '移出房间')
  await press(host.page, '确定')
  await press(guest.page, '点击加入')
  await guest.page.locator(`${top} .number b`).waitFor()
  expect([...host.errors, ...guest.errors]).toEqual([])
  friend.close()
  await Promise.all([host.close(), guest.close()])
})

it('is entered by an invitation, and by its link; who has stayed elsewhere is called when it is his turn', async () => {
  const host = await openAs(1002, '/pages/play/invite', { stored })
  await host.context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const friend = await openAs(1003, '/pages/association/detail?number=100008', { stored })
  await friend.page.getByText('河界棋社').first().waitFor()
  await press(host.page, /^创建房间/)
  await press(host.page, '创建')
  await press(host.page, '邀请好友')
  await press(host.page, '复制链接')
  await host.page.getByText('分享链接已复制').waitFor()
  const link = await host.page.evaluate(() => navigator.clipboard.readText())
  await press(host.page, '邀请好友')
  await press(host.page, /^当头一炮/)
  await friend.page.getByText('汉界飞霜 邀请您对弈').waitFor()
  await press(friend.page, /^加入$/)
  await host.page.getByText('当头一炮 尚未准备').waitFor()

  const guest = await openApp(link.replace(await serviceAddress(), ''))
  await press(guest.page, '继续使用游客账号')
  await press(guest.page, '同意并继续')
  await guest.page.getByText('房间已满，已转为观战').waitFor()

  await press(host.page, '开始')
  await friend.page.getByText('汉界飞霜 已准备，等您开始').waitFor()
  await host.page.goto(`${await serviceAddress()}/?again#/pages/tabs/mine`)
  await press(host.page, '留在当前页')
  await friend.page.getByText('汉界飞霜 暂时离开').waitFor()
  await press(friend.page, '开始')
  await host.page.getByText('对手已准备，正在等您开局').waitFor()
  await press(host.page, '返回房间')
  for (const { page } of [host, friend]) await page.locator(`${top} .active`).first().waitFor()
  expect([...host.errors, ...friend.errors, ...guest.errors]).toEqual([])
  await Promise.all([host.close(), friend.close(), guest.close()])
})

it('shows a watcher the moves as they are judged, and lets him go through the game while it goes on', async () => {
  const address = await serviceAddress()
  const players = [new Client(address), new Client(address)]
  let roomID = 0
  for (const [index, player] of players.entries()) {
    await player.enterAs(1101 + index)
    const reply = await player.request<{ playData: { roomID: number } } | null>('game.gameHandler.matchTable', { type: 'qlcp' })
    roomID = reply.data?.playData.roomID ?? 0
  }
  const { data } = await players[0].request<{ role: number; playData: { chessid_map: string } }>('game.gameHandler.getPlayData')
  const inOrder = data.role === 1 ? players : [...players].reverse()
  let count = 0
  const play = async ([x1, y1, x2, y2]: number[]) => {
    const mover = inOrder[count++ % 2]
    const { playData } = (await mover.request<{ playData: { chessid_map: string } }>('game.gameHandler.getPlayData')).data
    const move_chess_data = { from_pos: { x: x1, y: y1 }, to_pos: { x: x2, y: y2 }, board: playData.chessid_map }
    expect((await mover.request('game.gameHandler.chessMove', { roomID: String(roomID), move_chess_data })).errno).toBe(0)
  }
  // The first moves have half a minute each: too little for somebody who opens the app on a busy machine.
  const opening = [[0, 6, 0, 5], [0, 3, 0, 4], [2, 6, 2, 5], [2, 3, 2, 4], [7, 7, 4, 7], [1, 0, 2, 2]]
  for (const ply of opening) await play(ply)

  const { page, errors, close } = await openAs(1001, '/pages/play/match', { stored })
  await press(page, /^旁观/)
  await page.getByRole('tab', { name: '局势图' }).click()
  await page.locator(`${top} .game-chart canvas`).waitFor()
  await press(page, '棋局导航')
  await page.getByText('(6/6)').waitFor()
  await press(page, '开局')
  await page.getByText('(0/6)').waitFor()
  await play([7, 9, 6, 7])
  await page.getByText('(0/7)').waitFor()
  await press(page, '最新')
  await page.getByText('(7/7)').waitFor()
  await play([7, 0, 6, 2])
  await page.getByText('(8/8)').waitFor()
  await press(page, '离开')
  await page.getByText('聊天', { exact: true }).first().waitFor()
  expect(errors).toEqual([])
  for (const player of players) player.close()
  await close()
})
