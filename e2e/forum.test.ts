import { afterAll, beforeAll, expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress, type OpenApp } from './app'

/** A picture of one pixel. */
const pixel = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')
const title = '<img src=x onerror=alert(1)>'
const text = '胜率 100%，%E4%BD%A0 不是你\n<script>alert(2)</script>'

let app: OpenApp
beforeAll(async () => {
  app = await openAs(1003, '/pages/lesson/posts')
})
afterAll(() => app?.close())

const card = () => app.page.getByRole('article').filter({ hasText: title })
const back = () => app.page.getByRole('button', { name: '返回' }).last().tap()
const say = async (words: string) => {
  await app.page.getByPlaceholder(/我来说两句|回复|^@/).last().fill(words)
  await app.page.getByRole('button', { name: '发送', exact: true }).last().tap()
}
const said = (words: string, page = app.page) => page.getByRole('article').filter({ hasText: words }).last()
const confirm = (name: string) => app.page.getByRole('dialog', { name }).getByRole('button', { name: '删除' }).tap()

it('publishes a post with pictures just as it was written', async () => {
  const { page } = app
  let alerts = 0
  page.on('dialog', (dialog) => (alerts++, dialog.dismiss()))
  await page.getByRole('button', { name: '发帖' }).tap()
  await page.getByRole('button', { name: '发布' }).tap({ force: true })
  await page.getByText('标题不能为空').waitFor()
  await page.getByLabel('标题').fill(title)
  await page.getByLabel('正文').fill(text)
  await back()
  await page.getByRole('dialog', { name: '离开发帖' }).getByRole('button', { name: '继续写' }).tap()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加图片' }).tap()
  await page.getByRole('button', { name: '从相册选择' }).tap()
  await (await chooser).setFiles(Array.from({ length: 4 }, (_, index) => ({ name: `${index}.gif`, mimeType: 'image/gif', buffer: pixel })))
  await page.getByRole('button', { name: '移除图片' }).nth(3).waitFor()
  await page.getByRole('button', { name: '发布' }).tap()

  await card().tap()
  await page.getByRole('heading', { name: title, level: 2 }).waitFor()
  expect(await page.getByText('胜率 100%').last().textContent()).toBe(text)
  expect(await page.getByRole('button', { name: '查看图片' }).count()).toBe(4)
  await page.getByRole('button', { name: '查看图片' }).nth(1).tap()
  const viewer = page.getByRole('dialog', { name: '图片预览' })
  await viewer.getByText('2/4').waitFor()
  await viewer.getByRole('button', { name: '关闭' }).tap()
  await viewer.waitFor({ state: 'detached' })
  expect([alerts, app.errors]).toEqual([0, []])
})

it('shows the same on every page when something is liked, said, answered and deleted', async () => {
  const { page } = app
  await page.getByRole('button', { name: '赞这个帖子 0' }).tap()
  await say('沙发')
  await page.getByRole('heading', { name: '评论 1' }).waitFor()
  // The pictures are taller than the screen.
  await expect.poll(() => said('沙发').evaluate((comment) => comment.getBoundingClientRect().bottom < innerHeight)).toBe(true)
  await said('沙发').getByText('楼主').waitFor()
  await said('沙发').getByRole('button', { name: '回复' }).tap()
  await say('板凳')
  await page.getByText('当头一炮：板凳').tap()

  await page.getByText('相关回复共 1 条').waitFor()
  await page.getByRole('button', { name: '赞 0' }).first().tap()
  await say('地板')
  await page.getByText('相关回复共 2 条').waitFor()
  await back()
  await page.getByText('当头一炮：地板').waitFor()
  await said('沙发').getByRole('button', { name: '赞 1', pressed: true }).waitFor()
  await back()
  await card().getByRole('button', { name: '赞 1', pressed: true }).waitFor()
  await card().getByLabel('1条评论').waitFor()

  await card().tap()
  await page.getByText('当头一炮：地板').tap()
  await page.getByText('相关回复共 2 条').waitFor()
  await page.getByRole('button', { name: '删除' }).first().tap()
  await confirm('删除评论')
  await page.getByRole('heading', { name: '评论 0' }).waitFor()
  await page.getByText('还没有评论，来抢沙发～').waitFor()
  await page.getByRole('button', { name: '更多' }).first().tap()
  await page.getByRole('button', { name: '删除', exact: true }).tap()
  await confirm('删除帖子')
  await page.getByRole('heading', { name: '讨论区' }).waitFor()
  await card().waitFor({ state: 'detached' })
  expect(app.errors).toEqual([])
})

it('shows whoever signs in on a post what is his there, with what he was about to say', async () => {
  const { page, errors, close } = await openApp('/#/pages/lesson/post-detail?id=1')
  await page.getByPlaceholder('我来说两句…').fill('欢迎')
  await page.getByRole('button', { name: '发送', exact: true }).tap()
  await page.getByRole('button', { name: '手机号登录' }).tap()
  await page.getByRole('button', { name: '同意并继续' }).tap()
  const mobile = '13800001004'
  await page.getByLabel('手机号').pressSequentially(mobile)
  await page.getByRole('button', { name: '下一步' }).tap()
  await page.getByText('重新发送').waitFor()
  const { code } = await askDev<{ code: string }>(await serviceAddress(), 'sms', { mobile })
  await page.getByLabel('验证码').pressSequentially(code)
  await page.getByText('登录成功').waitFor()
  await said('今天刚注册', page).getByRole('button', { name: '删除' }).waitFor()
  await page.getByRole('button', { name: '关注', exact: true }).waitFor()
  expect([await page.getByPlaceholder('我来说两句…').inputValue(), errors]).toEqual(['欢迎', []])
  await close()
})

it('shows a player where he stands', async () => {
  const player = await openAs(1001, '/pages/world/rank?isAI=1')
  const { page } = player
  await page.getByText('全国排名').waitFor()
  await page.getByRole('tab', { name: '市' }).tap()
  const place = page.getByRole('button', { name: '北京市排名' })
  await place.waitFor()
  const own = (await place.textContent())?.match(/\d+/)?.[0]
  expect(Number(own)).toBeGreaterThan(0)
  await page.getByRole('button', { name: new RegExp(`^${own} \\[.*楚河渔翁`) }).waitFor()
  await page.getByRole('button', { name: '卫冕榜' }).tap()
  await page.getByText('今日卫冕分排名').waitFor()
  await page.getByRole('button', { name: '规则' }).last().tap()
  await page.getByText('连胜的第几局就得几分').waitFor()
  expect(player.errors).toEqual([])
  await player.close()
})
