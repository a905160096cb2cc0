/*
 * Tests a club and its tables as members, admins and strangers meet them, each in a browser
 * profile of his own against the same service. enter opens the app for a seeded person and puts it
 * on a list, which is closed after the test even when that fails. Where somebody's screen doesn't
 * matter, a Client speaks to the service directly. What one person changes is often checked on
 * another's page, which has to learn of it without being loaded anew.
 */
import { afterEach, expect, it } from 'vitest'
import { Client } from '../service/testing/client'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'

const club = 100_008
const opened: OpenApp[] = []
// splice hands the apps over and empties the list, so the next test begins with none and closes
// none twice.
afterEach(async () => {
  await Promise.all(opened.splice(0).map((app) => app.close()))
})

async function enter(uid: number, path = `/pages/association/detail?number=${club}`): Promise<OpenApp> {
  const app = await openAs(uid, path)
  opened.push(app)
  return app
}

/**
 * The whole name is matched, as in 3号桌黑方：空位 for an empty seat; a partial match would take 11号桌 for
 * table 1, too.
 */
const seat = ({ page }: OpenApp, table: number, side: '红方' | '黑方', who = '空位') =>
  page.getByRole('button', { name: `${table}号桌${side}：${who}`, exact: true })
/**
 * Covered pages stay in the document with a 返回 of their own; the last one belongs to the page on
 * top.
 */
const back = ({ page }: OpenApp) => page.getByRole('button', { name: '返回' }).last().tap()
const answerPassword = async ({ page }: OpenApp, password: string) => {
  await page.getByRole('textbox', { name: '密码' }).fill(password)
  await page.getByRole('button', { name: '确定' }).tap()
}

it('seats two members who tap the same table opposite each other, and shows it to everybody', async () => {
  const [one, two, visitor] = await Promise.all([enter(1002), enter(1003), enter(1007)])
  // Both tap at the same time, so either of them may be first, and nothing below may assume which.
  await Promise.all([one, two].map(({ page }) => page.getByRole('button', { name: /^1 ?快棋/ }).tap()))
  const chooses = ({ page }: OpenApp) => page.getByRole('dialog', { name: '规则设置' })
  // Whoever gets the dialog with the rules is the host; the other one has to wait for him.
  await Promise.race([one, two].map((app) => chooses(app).waitFor()))
  const [host, guest] = (await chooses(one).isVisible()) ? [one, two] : [two, one]
  await guest.page.getByText('等待房主设置用时').waitFor()
  await host.page.getByRole('button', { name: '创建' }).tap()
  for (const { page } of [host, guest]) await page.getByRole('button', { name: '开始' }).tap()
  await guest.page.getByRole('dialog', { name: '计时规则' }).waitFor()

  // He watches a game, and can't begin one.
  const taken = (side: string) => visitor.page.getByRole('button', { name: new RegExp(`^1号桌${side}：(汉界飞霜|当头一炮)$`) })
  // Either member may sit on either side, so the pattern takes both names but no empty seat.
  await taken('红方').waitFor()
  await taken('黑方').tap()
  await visitor.page.getByText('举报路径').waitFor()
  await back(visitor)
  await seat(visitor, 2, '黑方').tap()
  await visitor.page.getByText('加入棋社后才能开桌').waitFor()
  expect([one, two, visitor].flatMap(({ errors }) => errors)).toEqual([])
})

it('leaves every table in its place while people look at them', async () => {
  const { page } = await enter(1001)
  // Reads the table numbers in the order shown; a row without one gives NaN.
  const tables = () => page.getByRole('article').evaluateAll((rows) => rows.map((row) => parseInt(row.querySelector('.table')?.textContent ?? '')))
  await expect.poll(async () => (await tables()).length).toBe(25)
  const before = await tables()
  const client = new Client(await serviceAddress())
  await client.enterAs(1103)
  // tableIndex counts from 0, so 8 is table 9.
  await client.request('game.gameHandler.createHydzRoom', { type: 'QS', numbers: String(club), role: 1, tableIndex: 8 })
  // The change must have reached this page before the order is compared, or the comparison would
  // prove nothing.
  await page.getByText('等待开局').waitFor()
  expect(await tables()).toEqual(before)
  await page.getByRole('button', { name: '社员' }).tap()
  await page.getByText(/^棋社成员/).waitFor()
  await page.goBack()
  // Coming back sorts the list anew, and table 9, where somebody waits, moves to the front.
  await expect.poll(async () => (await tables())[0]).toBe(9)
  client.close()
})

it('asks about its tables every three seconds, as long as they are seen', async () => {
  const app = await enter(1004)
  const asked = async () => {
    const all = await askDev<{ body: { op: string } }[]>(await serviceAddress(), 'log', { op: 'game.gameHandler.getAssociation', uid: 1004 })
    return all.map(({ body }) => body.op)
  }
  // The last table must be there before the counting begins, or the first loading would be taken
  // for polls.
  await app.page.getByText('25', { exact: true }).last().waitFor({ state: 'attached' })
  const before = (await asked()).length
  const since = Date.now()
  await app.page.waitForTimeout(7000)
  const polls = (await asked()).slice(before)
  expect([...new Set(polls)]).toEqual(['getTableStatus'])
  // After 7 seconds the limit is 1 + 7000 / 3000, so at most three polls. The time is measured
  // because a busy machine may wait longer than it was told.
  expect(polls.length).toBeLessThanOrEqual(1 + (Date.now() - since) / 3000)

  await app.page.getByRole('button', { name: '社员' }).tap()
  await app.page.getByText('棋社成员（27）').waitFor()
  await app.page.getByText('楚河渔翁').waitFor()
  const covered = (await asked()).length
  // Longer than the three seconds between two polls, so one that went on beneath the members' page
  // would be counted.
  await app.page.waitForTimeout(4000)
  expect((await asked()).length).toBe(covered)
})

it('lets members sit at a locked table with its password alone, and admins change it', async () => {
  const admin = await enter(1001)
  await admin.page.getByRole('button', { name: '棋桌', exact: true }).tap()
  // nth counts from 0, so this is table 3, whose seat the member taps below.
  const table = admin.page.getByRole('article').nth(2)
  await table.getByText('0808').waitFor()
  await table.getByRole('button', { name: '解密' }).tap()
  await table.getByRole('button', { name: '加密' }).tap()
  // The refused answer leaves the dialog open, so the next password is typed without opening it
  // again.
  await answerPassword(admin, '12a')
  await admin.page.getByText('请输入 4 位数字').waitFor()
  // The leading zeros must survive; kept as a number, this would turn into 42.
  await answerPassword(admin, '0042')
  await table.getByText('0042').waitFor()

  const member = await enter(1101)
  await seat(member, 3, '黑方').tap()
  // The former password is refused and ends the attempt, so he has to tap the seat again.
  await answerPassword(member, '0808')
  await member.page.getByText('密码不正确').waitFor()
  await seat(member, 3, '黑方').tap()
  await answerPassword(member, '0042')
  await member.page.getByRole('dialog', { name: '规则设置' }).waitFor()

  await back(admin)
  await seat(admin, 3, '黑方', '弈海老张').waitFor()
  await admin.page.getByRole('button', { name: '请离弈海老张' }).tap()
  await member.page.getByText('转为旁观').waitFor()
  await seat(admin, 3, '黑方').waitFor()
})

it('seats somebody who comes by the link of a table as soon as he has joined its club', async () => {
  const host = new Client(await serviceAddress())
  await host.enterAs(1001)
  // Index 5 is table 6, where the host waits; the roomID goes into the friend's link.
  const { data } = await host.request<{ roomID: number }>('game.gameHandler.createHydzRoom', { type: 'QS', numbers: String(club), role: 1, tableIndex: 5 })
  const friend = await enter(1007, `/pages/play/room?roomID=${data.roomID}&mode=hydz`)
  const question = friend.page.getByText('加入棋社后才能入座')
  await question.waitFor()
  // Whoever declines can still watch, and 点击加入 brings the same question back.
  await friend.page.getByRole('button', { name: '旁观', exact: true }).click()
  await friend.page.getByRole('button', { name: '点击加入' }).click()
  await question.waitFor()
  await friend.page.getByRole('button', { name: '加入并入座' }).click()
  await friend.page.getByText('等待房主设置用时').waitFor()
  expect(friend.errors).toEqual([])
  host.close()
})

it('lets a member leave the room that he still waits in for a table', async () => {
  const elsewhere = new Client(await serviceAddress())
  await elsewhere.enterAs(1102)
  const timeRule = { gametime: 600, steptime: 60, readtime: 0, addsecond: 0, firststep: [3, 30] }
  // Without this room the member would have nothing to leave. It outlasts the connection that made
  // it, so the app asks him about it when he comes.
  expect((await elsewhere.request('game.gameHandler.createHydzRoom', { type: 'hydz', role: 1, timeRule })).errno).toBe(0)
  elsewhere.close()

  const member = await enter(1102)
  // He stays on the club's page but keeps his place in the other room, which the tap on a seat
  // then brings up.
  await member.page.getByRole('button', { name: '留在当前页' }).tap()
  await seat(member, 5, '红方').tap()
  await member.page.getByRole('button', { name: '离开并入座' }).tap()
  await member.page.getByRole('dialog', { name: '规则设置' }).waitFor()
})

it('founds a club, which others find by its number and leave again', async () => {
  const [founder, friend] = await Promise.all([enter(1005, '/pages/association/index'), enter(1008, '/pages/association/index')])
  await founder.page.getByRole('button', { name: '创建棋社' }).tap()
  await founder.page.getByRole('dialog').getByRole('button', { name: '创建' }).tap()
  await founder.page.getByLabel('棋社名称').fill('湖畔棋社')
  // Takes the last such button because an earlier dialog with the same one may still be there.
  await founder.page.getByRole('dialog').getByRole('button', { name: '创建' }).last().tap()
  const label = founder.page.locator('header').getByText(/^棋社号：\d{6}$/)
  // The label begins with the four characters 棋社号：, and the six digits behind them are the number.
  const number = (await label.textContent())?.slice(4) ?? ''
  await back(founder)
  await founder.page.getByText('湖畔棋社').waitFor()

  await friend.page.getByRole('button', { name: '加入棋社' }).tap()
  await friend.page.getByLabel('棋社号').fill(number)
  // Without exact, the button 加入棋社 would match as well.
  await friend.page.getByRole('button', { name: '加入', exact: true }).tap()
  await friend.page.getByText('已加入', { exact: true }).waitFor()
  await back(friend)
  await friend.page.getByRole('button', { name: '湖畔棋社，更多' }).tap()
  await friend.page.getByRole('button', { name: '退出该棋社' }).tap()
  // This was his only club, so leaving it empties his list.
  await friend.page.getByText('暂无棋社').waitFor()
})
