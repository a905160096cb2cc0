/*
 * Drives the setup of a game against the computer in a browser: the choice of a level, the record
 * shown for it, and the position the game starts from. Every test begins with openSetup, which
 * gives it an app of its own, and closes that app at its end. What the app remembers is checked
 * through the slider, the labels of the buttons and localStorage. The answers about wins are made
 * up in the test itself, so that it can delay or drop them.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { openApp } from './app'

const titled = (page: Page, title: string) => page.waitForFunction((text) => document.title === text, title)

/** From the first page to the setup of a game, as somebody who has never been here. */
async function openSetup() {
  const app = await openApp()
  const { page } = app
  await page.getByRole('button', { name: '人机对战' }).tap()
  await page.getByRole('button', { name: '继续使用游客账号' }).tap()
  await page.getByRole('button', { name: '同意并继续' }).tap()
  // The start button shows that the setup is there; the tests touch the slider right after this.
  await page.getByRole('button', { name: '开始挑战' }).waitFor()
  return app
}

it('leads a new user to a game at a level that he may play', async () => {
  const { page, errors, close } = await openSetup()
  const slider = page.getByLabel('难度')
  expect(await slider.getAttribute('aria-valuetext')).toBe('入门')

  // The last levels are for members.
  await slider.fill('11')
  await page.getByText('开通Zanqo象棋AI会员后可使用该电脑级别').waitFor()
  await page.getByRole('button', { name: '取消' }).tap()
  // Declining does not bring back the level from before, 入门: the slider comes to rest on 7, 高手.
  expect([await slider.inputValue(), await slider.getAttribute('aria-valuetext')]).toEqual(['7', '高手'])

  await slider.fill('1')
  await page.getByRole('button', { name: /^您执红/ }).tap()
  await page.getByRole('button', { name: '开始挑战' }).tap()
  await page.getByRole('heading', { name: '人机对战·启蒙' }).waitFor()
  // The key is found by its prefix alone, whatever follows the colon. Storage holds text, hence
  // '1' and not 1.
  expect(await page.evaluate(() => Object.entries(localStorage).find(([key]) => key.startsWith('aiLevelIndex:'))?.[1])).toBe('1')
  expect(errors).toEqual([])
  await close()
})

it('never shows how the user did at another level', async () => {
  const { page, close } = await openSetup()
  const wins = page.locator('.mn-row', { hasText: '胜率' })
  let release = () => {}
  // The executor runs at once, so release is already the real resolve before any request can come
  // in.
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(/op=ai_win_rate/, async (route) => {
    // The number may stand in the address or in the body, so both are joined and searched:
    // level_id=4 gives 4.
    const level = Number(/level_id=(\d+)/.exec(`${route.request().url()}&${route.request().postData()}`)?.[1])
    // The answer for 4 stays back until 5 is on the page, and then arrives late, when it must no
    // longer count.
    if (level === 4) await held
    if (level === 6) return route.abort()
    await route.fulfill({ json: { errno: 0, message: '', data: { win: level, lose: 0, draw: 0, pass: 50 } } })
  })
  const slider = page.getByLabel('难度')
  // Listening starts before the slider moves, or the request could be gone already. Awaiting it
  // makes sure that 4 was asked for before 5 is chosen.
  const asked = page.waitForRequest(/op=ai_win_rate/)
  await slider.fill('4')
  await asked
  await slider.fill('5')
  await wins.getByText('胜5').waitFor()
  release()
  // When all is well nothing changes here, so there is only time to wait for.
  await page.waitForTimeout(300)
  expect(await wins.innerText()).toContain('胜5')
  await slider.fill('6')
  await wins.getByText('暂无战绩').waitFor()
  await close()
})

it('starts from a position that the user has typed and changed', async () => {
  const { page, errors, close } = await openSetup()
  const [openings, endings] = [page.getByRole('button', { name: '开局' }), page.getByRole('button', { name: '残局' })]
  await endings.tap()
  await page.getByRole('dialog').getByRole('button', { name: '单马对单士' }).tap()
  await endings.getByText('单马对单士').waitFor()

  await openings.tap()
  await page.getByRole('button', { name: '输入FEN' }).tap()
  // Two rows instead of ten are no board.
  await page.getByRole('textbox', { name: '请输入FEN' }).fill('rnbakabnr/9')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('fen数据不合法').waitFor()
  // Black's king cannot step sideways to the middle file, where red's king faces him, nor down,
  // where the chariot holds the row. The text is accepted, and only 完成 refuses the position.
  await page.getByRole('textbox', { name: '请输入FEN' }).fill('3k5/R8/9/9/9/9/9/9/9/4K4 b')
  await page.getByRole('button', { name: '确定' }).tap()
  await titled(page, '编辑局面')
  await page.getByRole('button', { name: '完成' }).tap()
  await page.getByText('黑方已无棋可走').waitFor()
  await page.getByRole('button', { name: '输入FEN' }).tap()
  // The advisor stands between the two kings, which would otherwise face each other on the middle
  // file.
  await page.getByRole('textbox', { name: '请输入FEN' }).fill('4k4/9/9/9/9/9/9/9/4A4/R3K4 w - - 0 1')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('button', { name: '红先' }).tap()
  await page.getByRole('button', { name: '完成' }).tap()

  await openings.getByText('编辑局面').waitFor()
  // A position of one's own takes the place of the ending chosen before; only one of the two
  // buttons names a choice.
  await endings.getByText('请选择').waitFor()
  await openings.tap()
  await page.getByRole('button', { name: '清空局面' }).tap()
  await openings.getByText('请选择').waitFor()
  expect(errors).toEqual([])
  await close()
})
