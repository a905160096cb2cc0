/*
 * Brings a browser app and a bare client into one game through a challenge, then reopens the app
 * to be led back to it. The click on the answer starts waiting before the challenge is sent and is
 * awaited afterwards, so the short-lived question is not missed.
 */
import { expect, it } from 'vitest'
import { Client } from '../service/testing/client'
import { openApp, openAs, serviceAddress } from './app'

it('asks about a challenge on any page, takes both into the room, and offers the way back to a game', async () => {
  const { page, context, errors, close } = await openAs(1006, '/pages/tabs/play')
  const friend = new Client(await serviceAddress())
  await friend.enterAs(1007)
  // The question stays for a few seconds only.
  const accepted = page.getByRole('dialog').filter({ hasText: '屏风马后卫 向您发起约战' }).getByRole('button', { name: '应战' }).click()
  // A refused invitation is sent again until the service answers with 0.
  await expect.poll(async () => (await friend.request('game.gameHandler.invitePlay', { inviteUid: 1006 })).errno).toBe(0)
  await accepted
  await page.locator('[data-page="pages/play/room"]').waitFor()
  expect(friend.pushes.map(([name]) => name)).toContain('onMsg_gameStart')

  // The app was closed: a new tab knows nothing of the room.
  await page.close()
  // The new tab shares the browser context, and with it the stored sign-in.
  const again = await openApp('/#/pages/tabs/mine', { context })
  await again.page.getByText('检测到你有一局正在进行的对弈，是否返回对局？').waitFor()
  await again.page.getByRole('button', { name: '返回对局' }).click()
  await again.page.locator('[data-page="pages/play/room"]').waitFor()
  expect([...errors, ...again.errors]).toEqual([])
  friend.close()
  await close()
})
