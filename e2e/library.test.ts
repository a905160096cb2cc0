/*
 * Drives one signed-in app through the library of players, the search for games and the tree of
 * events, and holds the number that one page promises against the rows that the next one lists.
 * The tests share `app`, but each begins with `go`, which loads the app afresh at its own path.
 * The errors are checked at the end of the last test and so cover the earlier ones too.
 */
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'

let app: OpenApp

beforeAll(async () => {
  app = await openAs(1001, '/pages/tabs/practice')
})
afterAll(() => app.close())

/** What is on the page that is on top now. */
const on = (route: string) => app.page.locator(`[data-page="pages/${route}"]`).last()
/**
 * A string has to match the whole name: otherwise 关注 would also find 取消关注, which contains it.
 * Patterns are matched as they are.
 */
const button = (place: Locator, name: string | RegExp) => place.getByRole('button', { name, exact: typeof name === 'string' })
const games = (place: Locator) => place.getByRole('button', { name: /^【\d+】/ })

async function go(path: string): Promise<void> {
  // Going to an address that differs only in its hash does not load the document again. The blank
  // page in between forces a full load, so no open pages are left over from the test before.
  await app.page.goto('about:blank')
  await app.page.goto(`${await serviceAddress()}/#${path}`)
}

it('leads from the practice tab to a player, his opponents and their games, and follows him', async () => {
  await go('/pages/tabs/practice')
  await on('tabs/practice').getByText(/^已开通\d+天$/).waitFor()
  await button(on('tabs/practice'), /^棋手库/).tap()
  const library = on('manual/players')
  await button(library, /棋力/).nth(8).waitFor()
  // The class that was left answers last.
  await askDev(await serviceAddress(), 'fail', { op: 'ws.wsHandler.getPlayers', delay: 1200 })
  await library.getByRole('tab', { name: '业余' }).tap()
  await library.getByRole('tab', { name: '冠军' }).tap()
  await library.getByText('没有更多了').waitFor()
  const champions = await button(library, /棋力/).allTextContents()
  // 1500 ms outlast the delay of 1200 ms, so the late answer for the other class has come by now
  // and must not have replaced the champions.
  await app.page.waitForTimeout(1500)
  expect(await button(library, /棋力/).allTextContents()).toEqual(champions)

  await button(library, /棋力/).first().tap()
  const player = on('manual/player-detail')
  await player.getByText(/粉丝 0/).waitFor()
  await button(player, '关注').tap()
  await player.getByText(/粉丝 1/).waitFor()
  await button(player, '取消关注').tap()
  await player.getByText(/粉丝 0/).waitFor()

  // The tabs stay under the finger, below a head that is out of sight.
  const opponents = player.getByRole('tab', { name: '交手' })
  await player.locator('.mn-scroller').evaluate((scroller) => (scroller.scrollTop = scroller.scrollHeight))
  // The head is scrolled away first. An equal box before and after the tap shows that changing the
  // tab did not move the page.
  const place = await opponents.boundingBox()
  await opponents.tap()
  await player.getByRole('radio', { name: '对局数' }).waitFor()
  expect(await opponents.boundingBox()).toEqual(place)
  await player.getByRole('radio', { name: '净胜' }).tap()
  const best = button(player, /共 \d+ 局/).first()
  // From 共 12 局 this takes 12. Without a match `total` is undefined, `Number` makes it NaN, and
  // the comparison below fails instead of passing by chance.
  const [, total] = /共 (\d+) 局/.exec((await best.textContent()) ?? '') ?? []
  await best.tap()
  const pair = on('manual/player-vs')
  await pair.getByText('没有更多了').waitFor()
  expect(await games(pair).count()).toBe(Number(total))
  const nameIn = (place: typeof pair) => place.locator('.name').first().textContent()
  expect(await nameIn(pair)).toBe(await nameIn(player))
})

it('finds games by a player’s colour and the years, and goes back to what was looked for', async () => {
  await go('/pages/manual/search')
  const search = on('manual/search')
  await search.getByLabel('搜索棋谱名称/棋手/赛事名称').fill('没有这样的棋谱')
  await button(search, '搜索').tap()
  await search.getByText('搜索结果为空').waitFor()
  await app.page.goBack()
  await button(search, '没有这样的棋谱').waitFor()

  await search.getByRole('tab', { name: '高级搜索' }).tap()
  await search.getByLabel('棋手1姓名').fill('顾云岫')
  await search.getByLabel('棋手1执子').selectOption('执黑')
  await search.getByLabel('开始年份').selectOption('2020年')
  await search.getByLabel('结束年份').selectOption('2022年')
  await button(search, '搜索').tap()
  await games(search).first().waitFor()
  const found = await games(search).allTextContents()
  // The wait above makes sure that there is at least one row, as this loop would pass on an empty
  // list. The name has to follow 回合 directly; standing elsewhere in the row is not enough.
  for (const game of found) expect(game).toMatch(/202[0-2]-\d\d-\d\d.+回合顾云岫/)
  // The search is kept as one line of text, with the years turned into months: 2020 to 2020-01起
  // and 2022 to 2022-12止. A tap on it has to fill the form again.
  await button(search, '顾云岫执黑 · 2020-01起 · 2022-12止').tap()
  expect(await search.getByLabel('棋手1姓名').inputValue()).toBe('顾云岫')
})

it('walks down an event to the games of a round, and up again', async () => {
  await go('/pages/world/event-hub')
  await button(on('world/event-hub'), /^赛事棋谱库/).tap()
  const rows = () => on('world/event-list').locator('.mn-row')
  await rows().filter({ hasText: '全国赛事' }).tap()
  await rows().filter({ hasText: '2020年云岭杯全国公开赛' }).tap()
  await rows().filter({ hasText: '男子组' }).tap()
  const round = rows().filter({ hasText: /第\d+轮/ }).first()
  // Takes the number right after 轮: a row reading 第3轮12局 would give 12. Without one, `parseInt`
  // gives NaN and the count below cannot match.
  const count = parseInt((await round.textContent())?.split('轮')[1] ?? '')
  await round.tap()
  await on('manual/search').getByText('没有更多了').waitFor()
  expect(await games(on('manual/search')).count()).toBe(count)
  await app.page.goBack()
  // `round` is a locator and is looked up anew at each use, so it also finds the row after the way
  // back.
  await round.waitFor()
  expect(app.errors).toEqual([])
})
