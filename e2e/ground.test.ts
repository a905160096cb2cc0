import { readFileSync } from 'node:fs'
import path from 'node:path'
import { describe, expect, it, onTestFinished } from 'vitest'
import { openApp, openAs } from './app'
import { startService } from '../service/testing/start'
import { distFolder } from './service'
import { addressFollows } from './taps'

const titles = [...readFileSync(path.resolve(import.meta.dirname, '../src/app/page-list.ts'), 'utf8').matchAll(/\['(pages\/[^']+)', '([^']+)'/g)]
const tabs = ['下棋', '练棋', '学棋', '棋界', '我的']

describe('the app', () => {
  it('starts on the first of five tabs and switches between them', async () => {
    const { page, errors, close } = await openApp()
    expect(await page.locator('.kit-tabs button').allInnerTexts()).toEqual(tabs)
    expect(await page.locator('.kit-tabs [aria-selected=true]').innerText()).toBe('下棋')
    await page.getByRole('tab', { name: '练棋' }).tap()
    await page.waitForFunction(() => document.title === '练棋')
    expect(errors).toEqual([])
    await close()
  })

  it.each([
    { who: 'a newcomer', open: () => openApp(), name: '未登录' },
    { who: 'a member', open: () => openAs(1004, '/pages/tabs/play'), name: '新来的棋友' },
  ])('shows $who the first page before its script has come, and remembers a tap on it', async ({ open, name }) => {
    const { page, context, errors, close } = await open()
    await page.getByText(name).waitFor()
    let come = () => {}
    const script = new Promise<void>((resolve) => void (come = resolve))
    await context.route('**/assets/index-*.js', async (route) => script.then(() => route.continue()))
    await page.reload({ waitUntil: 'commit' })
    await page.getByText(name).waitFor()
    const drawn = await page.locator('main').elementHandle()
    await page.getByRole('tab', { name: '棋界' }).click()
    expect(await page.locator('[data-page]').count()).toBe(0)
    come()
    await page.locator('[data-page="pages/tabs/world"]:not([inert])').waitFor()
    expect(await drawn?.evaluate((main) => main.closest('[data-page]') !== null)).toBe(true)
    expect(await page.locator('.kit-tabs').count()).toBe(1)
    expect(errors).toEqual([])
    await close()
  })

  it('lets the user try again when its script does not come', async () => {
    const { page, context, url, close } = await openApp()
    await context.route('**/assets/index-*.js', (route) => route.abort())
    await page.goto(`${url}?again`)
    const again = page.getByRole('button', { name: '加载失败，点按重试' })
    await again.waitFor()
    await context.unroute('**/assets/index-*.js')
    await again.tap()
    await page.locator('[data-page="pages/tabs/play"]').waitFor()
    await close()
  })

  it('opens every registered page under its own title', async () => {
    expect(titles).toHaveLength(116)
    const { page, errors, close } = await openApp()
    // Pages that nobody has told what to show leave at once.
    await page.evaluate(() => {
      const title = document.querySelector('title')
      if (title) new MutationObserver(() => (document.body.dataset.titles += `|${document.title}|`)).observe(title, { childList: true })
    })
    for (const [, route, title] of titles) {
      if (route === 'pages/login/index') continue
      await page.evaluate((url) => {
        document.body.dataset.titles = ''
        location.hash = url
      }, `#/${route}`)
      await page.waitForFunction((text) => document.title === text || document.body.dataset.titles?.includes(`|${text}|`), title)
      await addressFollows(page)
    }
    expect(errors).toEqual([])
    await close()
  })

  it('shows that a card is touched, and keeps it still under a button of its own', async () => {
    const { page, close } = await openAs(1001, '/pages/lesson/posts')
    const card = page.locator('article').first()
    const ground = () => card.evaluate((element) => getComputedStyle(element).backgroundColor)
    const still = await ground()
    const seen: boolean[] = []
    for (const target of [card.getByRole('heading'), card.getByRole('button', { name: '赞' })]) {
      await target.hover()
      await page.mouse.down()
      seen.push((await ground()) !== still)
      await page.mouse.move(0, 0)
      await page.mouse.up()
    }
    expect(seen).toEqual([true, false])
    await close()
  })

  it('answers three questions asked at once, one after the other', async () => {
    const { page, close } = await openApp('/#/pages/samples/index')
    await page.getByText('三个提示').tap()
    const dialog = page.getByRole('dialog')
    await dialog.getByText('第一问').waitFor()
    await dialog.getByText('确定').tap()
    await dialog.getByText('第二问').waitFor()
    await page.mouse.click(10, 400)
    await dialog.getByText('知道了').waitFor()
    // The only answer there is.
    await page.goBack()
    await dialog.getByText('最后一个').waitFor()
    await page.mouse.click(10, 400)
    await page.getByText('一: true，二: true，三: false').waitFor()
    await close()
  })

  it('says things once on a page with two bars, and covers nothing there', async () => {
    const { page, context, close } = await openApp('/#/pages/samples/index')
    await page.getByText('木纹导航栏').waitFor()
    await context.setOffline(true)
    const strip = page.getByText('当前无网络，请检查网络设置')
    await strip.first().waitFor()
    expect(await strip.count()).toBe(1)
    const gap = () => page.evaluate(() => {
      const [notice, content] = ['[role=status]', 'main'].map((part) => document.querySelector(`.kit-page ${part}`)?.getBoundingClientRect())
      return notice && content && content.top - notice.bottom
    })
    expect(await gap()).toBe(0)
    await close()
  })
})

it('serves the build of npm start, without the test hooks', async () => {
  const service = await startService({ appDist: distFolder('dist') })
  onTestFinished(() => service.close())
  const { page, errors, close } = await openApp('/#/pages/samples/index', { address: service.url })
  await page.waitForFunction(() => document.title === '下棋')
  expect(await page.evaluate(() => 'kit' in window)).toBe(false)
  expect(errors).toEqual([])
  await close()
})
