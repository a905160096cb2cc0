/*
 * Walks the tree of openings in one shared app, first from the masters' openings and then from
 * black's side, and follows the suggested move after each step. The log of the service shows which
 * positions were asked for and which the page still knew. Each test starts with a full load
 * through `go`.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'
import { move, top } from './board'

const moves = 'tree.treeHandler.getUserTree'
let app: OpenApp

beforeAll(async () => {
  app = await openAs(1001, '/pages/tabs/practice')
})
afterAll(() => app.close())

const shown = () => app.page.locator(top)
const press = (name: string | RegExp) => shown().getByRole('button', { name }).first().tap()
/** The move that is suggested. */
const next = (name: string | RegExp) => shown().locator('[aria-current]', { hasText: name }).waitFor()

async function go(path: string): Promise<void> {
  await app.page.goto('about:blank')
  await app.page.goto(`${await serviceAddress()}/#${path}`)
}

/** To 兵七进一; which is played more depends on the games that the service has taken in. */
const reply = /炮２平３|卒７进１/

it('walks through the masters’ openings, back without asking again, and to the games behind a move', async () => {
  await go('/pages/practice/opening')
  await press('大师开局')
  await next('炮二平五')
  await press(/^\d\.兵七进一/)
  await next(reply)
  await press('下一步')
  await next(/炮二平五|马八进七/)

  const asked = async () => askDev<unknown[]>(await serviceAddress(), 'log', { op: moves })
  const before = await asked()
  await press('上一步')
  await press('上一步')
  await next('兵七进一')
  await press('下一步')
  await next(reply)
  // Three positions were asked for on the way: the start, the one after 兵七进一 and the one after the
  // reply. Two steps back and one forward must add nothing to that log.
  expect([before.length, await asked()]).toEqual([3, before])

  const [, games = ''] = /(\d+) 红胜/.exec((await shown().getByRole('button', { name: '炮２平３的对局' }).textContent()) ?? '') ?? []
  await press('炮２平３的对局')
  // The list holds only the rows near the screen.
  const rows = shown().getByRole('button', { name: /^【\d+】/ })
  // Rows come and go while the list scrolls, so their texts are gathered in a set, where a row met
  // twice counts once.
  const found = new Set<string>()
  await expect.poll(async () => {
    for (const row of await rows.allTextContents()) found.add(row)
    await rows.last().scrollIntoViewIfNeeded()
    return shown().getByText('没有更多啦').count()
  }).toBe(1)
  // The last scroll may have brought in new rows after the texts were read, so they are read once
  // more.
  for (const row of await rows.allTextContents()) found.add(row)
  expect([...found].filter((row) => row.includes('先胜'))).toHaveLength(Number(games))
  await rows.first().press('Enter')
  await shown().getByText('棋谱导航').waitFor()
  expect(app.errors).toEqual([])
})

it('turns for black, from a position that was set up, and recovers when the service does', async () => {
  // The first request for the tree is made to fail, so that the page offers 重试.
  await askDev(await serviceAddress(), 'fail', { op: moves, errno: 1 })
  await go('/pages/practice/tree?cateType=all_s&role=b')
  await press('重试')
  await next('炮二平五')
  expect(await shown().getByRole('button', { name: '炮二平五的对局' }).textContent()).toMatch(/黑胜.+和棋.+红胜/)

  await press('菜单')
  await app.page.getByRole('menuitem', { name: '输入FEN' }).tap()
  // The final `b` gives black the move, so the first suggestion has to be one of black's.
  await app.page.getByPlaceholder('请输入FEN').fill('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b')
  await press('确定')
  await next('马８进７')
  await move(app.page, [1, 9], [2, 7])
  await next('马二进三')
})
