/*
 * Checks the review of a finished game: the grades, the exercises, the board's navigation, and how
 * the analysis behaves when it is interrupted. `openReview` leaves a handoff in storage, as the
 * page before would, and opens the report, which then analyses move by move. Tests that need the
 * result wait for `isDone` first; those about interruptions wait for the progress text and then
 * hide the tab or stop the service.
 */
import { expect, it } from 'vitest'
import type { SavedRecord } from '@/core/protocol/records'
import { startFen } from '@/rules/position'
import { Client } from '../service/testing/client'
import { openApp, openAs, serviceAddress, setHidden, type OpenApp } from './app'
import { move, top } from './board'
import { restartService, stopService } from './service'

const report = '/pages/analyse/report'
/** Black's last but one move gives a chariot away. */
const lostChariot = { kind: 'local', moves: ['i0i1', 'i9i8', 'i1d1', 'i8d8', 'd1d8'], mySide: 'black', result: 1 }

/** Reviews the game as another page hands it over; `beside` is a tab that is open already. */
async function openReview(uid: number, handoff: object, beside?: OpenApp) {
  const stored = { analyseSettingsAutoShown: 1, reportHandoff: handoff }
  // A tab beside another shares its browser context and with it the login, so `uid` plays no part
  // there.
  const app = await (beside ? openApp(`/#${report}`, { context: beside.context, stored }) : openAs(uid, report, { stored }))
  const { page } = app
  const press = (name: string | RegExp) => page.locator(top).getByRole('button', { name, exact: true }).first().click()
  const show = (name: string) => page.getByRole('tab', { name }).click()
  // The tab 报告 stays disabled until the analysis has ended.
  return { ...app, press, show, isDone: () => page.locator('[role=tab]:not([aria-disabled=true])', { hasText: '报告' }).waitFor() }
}

it('shows where a chariot was lost, and grades what is played in its place', async () => {
  const { page, press, show, isDone, errors, close } = await openReview(1002, lostChariot)
  await isDone()
  await show('报告')
  await page.getByText('先胜').waitFor()
  await press('黑方失误')
  const exercise = page.getByRole('button', { name: /^2\.车９平４/ })
  expect(await exercise.getByLabel('错').count()).toBe(1)
  await exercise.click()
  // As black sees it.
  await move(page, [0, 6], [0, 5])
  await exercise.getByText(/卒９进１/).waitFor()
  // The grade comes later than the move, hence the polling. The check for 最佳 below means something
  // only after it.
  await expect.poll(() => exercise.locator('b').count()).toBe(2)
  expect(await exercise.getByLabel('最佳').count()).toBe(0)
  await press('重试')
  await press('答案')
  await exercise.getByLabel('最佳').waitFor()
  await show('分析')
  await page.getByText(/^2\.车９平４/).waitFor()
  await page.reload()
  await isDone()
  await show('报告')
  await page.getByText('先胜').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('grades the main line of a record with a variation, with one thing on the board at a time', async () => {
  const client = new Client(await serviceAddress())
  await client.enterAs(1003)
  // The same game, and the advisor's move that would have kept the chariot.
  const moves = ' 8988 1 0 0 8081 2 1 1 8838 3 2 2 8131 4 3 3 3831 5 4 4 3041 6 3 3'
  const { data } = await client.request<SavedRecord>('ws.wsHandler.saveChess', {
    moves, fen: startFen, newnotes: '[]', source: 'create', chessid: '', attempt: 'review',
  })
  // Closed before the app logs in as the same person.
  client.close()
  const { page, press, show, isDone, errors, close } = await openReview(1003, { kind: 'chessid', chessid: data.chessid, mySide: 'red' })
  const steps = page.locator(`${top} nav`)
  await isDone()
  await press('棋谱导航')
  await press('上一变')
  await page.getByRole('button', { name: '2 士４进５' }).click()
  await show('分析')
  await page.getByText('2.士４进５').waitFor()

  await press('棋谱导航')
  await press('开局')
  await press('播放')
  await page.getByText('1.车一进一').waitFor()
  await steps.getByText('暂停').waitFor()
  // Pressed while 暂停 is shown, this has to bring the navigation back, and only then is the next
  // thing opened.
  await press('播放')
  await steps.getByText('棋谱导航').waitFor()
  await show('重试')
  // The game was handed over with red as the user's side, but the mistake in question is black's.
  await press('红方错漏 ⇅')
  const exercise = page.getByRole('button', { name: /^2\.车９平４/ })
  await exercise.click()
  await press('答案')
  await exercise.getByLabel('最佳').waitFor()

  await show('局势图')
  await press('局面分析')
  await page.locator('[data-page="pages/analyse/index"] .rows li').first().waitFor()
  await page.goBack()
  await steps.getByText('棋谱导航').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('is paused in the background, and two tabs end with their own reports', async () => {
  // Nobody has looked at these positions yet: they take a moment.
  const first = await openReview(1004, { ...lostChariot, moves: ['a3a4', 'i9i8', 'i0i2', 'i8d8', 'a4a5'] })
  await first.page.getByText(/分析中 [1-5]/).waitFor()
  // The exact heading below, without any progress in it, is the sign that the work has stopped.
  await setHidden(first.page, true)
  await first.page.getByRole('heading', { name: 'AI复盘', exact: true }).waitFor()
  const second = await openReview(1004, { kind: 'local', moves: ['h2e2', 'h9g7'], mySide: 'red', result: 3 }, first)
  await setHidden(first.page, false)
  // A result of 3 reads 先和 and 1 reads 先胜, so a report that landed in the wrong tab would show.
  for (const [{ isDone, show, page }, result] of [[second, '先和'], [first, '先胜']] as const) {
    await isDone()
    await show('报告')
    await page.getByText(result).waitFor()
  }
  await first.close()
})

it('says how much is missing when the service is gone, and asks only for that when it is back', async () => {
  const { page, isDone, close } = await openReview(1005, { ...lostChariot, moves: [...lostChariot.moves, 'd9e8', 'd8d4', 'h9g7', 'h0g2', 'a9a8'] })
  // The game has ten moves and the pattern below takes a single digit, so some must be done before
  // the service stops.
  await page.getByText(/分析中 [2-9]/).waitFor()
  await stopService()
  const failed = page.getByRole('button', { name: /^AI复盘（\d 手分析失败，点击重试）$/ })
  await failed.waitFor()
  const missing = /\d/.exec(await failed.innerText())?.[0]
  // Begun before the restart, since the progress may pass quickly. With 6 moves missing the text
  // must count up to 6, not to the length of the game.
  const goesOn = page.getByText(`/${missing}）`).waitFor()
  // The same origin again, so the open page finds the service. Nobody taps the button: the page
  // goes on by itself.
  await restartService(new URL(page.url()).origin)
  await goesOn
  await setHidden(page, true)
  await setHidden(page, false)
  await page.getByText(/分析中/).waitFor()
  await page.getByRole('heading', { name: 'AI复盘', exact: true }).waitFor()
  await isDone()
  await close()
})
