/*
 * Checks how an open app lives through breaks of its line: a stopped service, no network, a long
 * stay in the background, a second sign-in, a crash. Most tests start with `enter`, which signs a
 * person in, counts dials, resumptions and pushes from outside the page, and returns once a push
 * has arrived. The tests then break something with the browser context or the helpers of the
 * service, and watch both what the user is told and what reaches the other end. Storage belongs to
 * the context, so a test can close a page and open another that finds what the first one left.
 */
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { Client } from '../service/testing/client'
import { askDev, openApp, openAs, serviceAddress, setHidden, type OpenApp } from './app'
import { top } from './board'
import { restartService, stopService } from './service'

/**
 * Three notices for three states. The tests also check that the wrong ones stay away, since a user
 * without network shouldn't be told that the server is at fault.
 */
const banner = '正在拼命连接中...'
const offlineBar = '当前无网络，请检查网络设置'
const lost = '与服务器断开连接'
/** The app looks again by itself after 15 seconds: whoever is back before that has noticed. */
const soon = 10_000

const dev = async <T = unknown>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)

interface Session extends OpenApp {
  /** How often a socket was dialled. */
  dials(): number
  /** How often the page was told that its connection is back. */
  resumed(): number
  /** Resolves when a push reaches the page that asked for nothing. */
  hearsPush(): Promise<void>
}

/** Of messages that wait for the line. */
function keptPictures(page: Page): Promise<number> {
  // The pictures lie as files in the browser's private file system. The folder isn't created here,
  // so the call rejects if the app has never made it.
  return page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('messages')
    let count = 0
    for await (const _name of folder.keys()) count++
    return count
  })
}

/** The app with this person signed in and entered. */
async function enter(uid: number): Promise<Session> {
  // The counters live in this closure and grow with events of the page, so the session hands out
  // functions. Plain numbers would stay at what they were on return.
  let dials = 0
  let resumed = 0
  let pushes = 0
  // Takes a whole frame or the body of a polling answer, as text or as bytes, and only looks for
  // the name of the push. Several pushes in one body count as one, which is enough to see that
  // something came.
  const read = (message: string | Buffer) => {
    if (message.includes('onMsg_check')) pushes++
  }
  const listen = (page: Page) => {
    page.on('websocket', (socket) => {
      dials++
      socket.on('framereceived', ({ payload }) => read(payload))
    })
    // A service that comes back between two tries is found by the second, which asks by requests.
    page.on('response', (response) => {
      // The body can't be read any more when the page has gone on or closed. That is ignored, as
      // it would otherwise end the run as an unhandled rejection.
      if (response.url().includes('transport=polling')) response.text().then(read, () => {})
    })
    // Resumptions are known only from this console line, so its wording has to stay the same in
    // the app and here.
    page.on('console', (message) => {
      if (message.text().startsWith('[net] connection resumed')) resumed++
    })
  }
  // The listener hangs on the context, before there is a page, so that the very first socket is
  // counted too. Pages opened later in the same context add to the same counters.
  const app = await openAs(uid, '/pages/tabs/play', { stored: { __VELK_NET_DEBUG__: 1 }, prepare: async (context) => context.on('page', listen) })
  const hearsPush = () => {
    // The count is taken first, so that an older push can't satisfy the wait. A push that is sent
    // while the app is away may reach nobody, hence a new one in each try.
    const before = pushes
    return expect.poll(async () => {
      await dev('push', { uid, name: 'onMsg_check', data: 1 })
      return pushes
    }, { interval: 100 }).toBeGreaterThan(before)
  }
  // Whoever calls `enter` gets an app whose connection is proven to work, not just a page that has
  // loaded.
  await hearsPush()
  return { ...app, dials: () => dials, resumed: () => resumed, hearsPush }
}

describe('an open app', () => {
  it('comes back by itself after its service was gone, and tells the user meanwhile', async () => {
    const { page, dials, resumed, hearsPush, close } = await enter(1001)
    // Both counters may have moved during the start, so only the differences from here on are
    // judged.
    const [before, known] = [resumed(), dials()]
    const address = await serviceAddress()
    await stopService()
    await page.getByText(banner).waitFor()
    // Its script isn't there yet. A reload in search of it would end what still works.
    await page.evaluate(() => (location.hash = '#/pages/login/index'))
    // At least three more dials show that the app keeps trying and didn't give up after the first.
    await expect.poll(() => dials() - known).toBeGreaterThan(2)
    expect(await page.getByText(lost).count()).toBe(0)
    // The service has to return at the old address, because that is where the open app keeps
    // dialling. The whole outage must then count as one resumption.
    await restartService(address)
    await page.getByText(banner).waitFor({ state: 'detached' })
    await hearsPush()
    expect(resumed() - before).toBe(1)
    await close()
  })

  it('says that the network is gone and nothing else, and is back soon after it', async () => {
    const { page, context, hearsPush, close } = await enter(1002)
    await context.setOffline(true)
    // An open socket can outlive the simulated loss of network, so the service cuts it from its
    // side.
    await dev('drop', { uid: 1002 })
    await page.getByText(offlineBar).waitFor()
    // An absence can only be checked after some time: the other two notices get 1.5 seconds to
    // appear wrongly.
    await page.waitForTimeout(1500)
    expect([await page.getByText(banner).count(), await page.getByText(lost).count()]).toEqual([0, 0])
    await context.setOffline(false)
    // The clock starts when the network returns. Less than 10 seconds means that the app reacted
    // to that and didn't wait for its own look after 15.
    const since = Date.now()
    await page.getByText(offlineBar).waitFor({ state: 'detached' })
    await hearsPush()
    expect(Date.now() - since).toBeLessThan(soon)
    await close()
  })

  it('opens a page that couldn’t be loaded as soon as the line is back, without loading the app anew', async () => {
    const { page, context, close } = await enter(1002)
    const open = (path: string) => page.evaluate((to) => void (location.hash = to), path)
    // A mark on the living document, which a reload would wipe out. If it is still there at the
    // end, the page was opened without one.
    await page.evaluate(() => void (document.body.dataset.app = 'the same'))
    await context.setOffline(true)
    await open('/pages/mine/stats')
    // After the vain attempt the address must be back at the page before. Otherwise the second
    // `open` would set the same hash, and nothing would happen.
    await expect.poll(() => page.evaluate(() => location.hash)).not.toContain('stats')
    await context.setOffline(false)
    await open('/pages/mine/stats')
    await page.getByText('统计信息').last().waitFor()
    expect(await page.evaluate(() => document.body.dataset.app)).toBe('the same')
    await close()
  })

  it('opens what was tapped without a line when that is back, unless the user has gone elsewhere meanwhile', async () => {
    const { page, context, close } = await enter(1002)
    const tab = (name: string) => page.getByRole('tab', { name })
    const titled = (title: string) => page.waitForFunction((text) => document.title === text, title)
    await tab('练棋').tap()
    await titled('练棋')
    await context.setOffline(true)
    await tab('学棋').tap()
    await page.getByText('网络不太好，正在打开…').waitFor()
    // This tab was open at the start, so it can be shown without a line. Going there gives up the
    // wish for the one tapped before; only the tab tapped last may open when the line is back.
    await tab('下棋').tap()
    await titled('下棋')
    await tab('棋界').tap()
    await page.getByText('网络不太好，正在打开…').waitFor()
    await context.setOffline(false)
    await titled('棋界')
    await close()
  })

  it('goes on with what waits for the line as soon as that is back, also on a connection that outlived the break', async () => {
    const { page, context, close } = await openAs(1003, '/pages/lesson/detail?id=22')
    const open = (path: string) => page.evaluate((to) => void (location.hash = to), path)
    const shown = page.locator(top)
    // Seen once with a line, the lesson page has its script. When it is opened again offline, only
    // the request for its content is left to go wrong.
    await shown.getByText('基本杀法精讲').first().waitFor()
    await open('/pages/practice/ending-catalog')
    await shown.getByRole('button', { name: /单兵擒王/ }).tap()
    await shown.getByRole('button', { name: '提示' }).first().tap()
    const best = shown.getByRole('button', { name: /^出招/ }).first()
    await best.waitFor()
    // Nothing cuts the socket here, unlike in the tests that also call `drop`. The app gets no
    // reconnection as a signal and has to take up its work by the return of the network alone.
    await context.setOffline(true)
    await best.tap()
    await page.getByText('当前无网络，联网后自动继续').waitFor()
    await context.setOffline(false)
    // The second round appears without another tap: the move that was made offline has been
    // carried on.
    await shown.getByText('第 2 回合').waitFor()

    await open('/pages/tabs/play')
    await context.setOffline(true)
    await open('/pages/lesson/detail?id=22')
    // The failed page stays open, and has to fill itself once the network returns.
    await shown.getByText('课程信息加载失败').waitFor()
    await context.setOffline(false)
    await shown.getByText('基本杀法精讲').first().waitFor()
    await close()
  })

  it('shows at once what the user writes without a line, and sends it when he has turned elsewhere or closed the app', async () => {
    const chat = `/pages/messages/chat?friendid=1005&type=user&name=${encodeURIComponent('林老师')}`
    const { page, context, close } = await openAs(1003, chat)
    const field = page.getByPlaceholder('说点什么…')
    const write = async (text: string) => {
      await field.fill(text)
      await page.getByRole('button', { name: '发送' }).tap()
      // The text must stand in the conversation whether or not there is a line. It may be there
      // from before as well, so the last one is taken.
      await page.getByText(text, { exact: true }).last().waitFor()
    }
    // On a slow line one may be sent twice; it arrives once.
    const sent = async () => {
      const asked = await dev<{ body: { sendid: string } }[]>('log', { op: 'game.gameHandler.sendChatMessage', uid: 1003 })
      return new Set(asked.map(({ body }) => body.sendid)).size
    }
    /** The page before may show the same text, and takes a tap until it is gone. */
    const go = async (to: Page, url: string) => {
      await to.evaluate((hash) => void (location.hash = hash), url)
      await to.locator(`[data-page="${url.slice(1).split('?')[0]}"]`).waitFor()
    }
    const before = await sent()
    await write('先说一句')
    // The first message has to be through before the line is cut, or it would wait together with
    // the next and the count of 1 below would be wrong.
    await expect.poll(() => page.getByText('发送中').count()).toBe(0)
    await context.setOffline(true)
    await dev('drop', { uid: 1003 })
    await write('隧道里的第一句')
    expect([await field.inputValue(), await page.getByText('发送中').count()]).toEqual(['', 1])
    // The conversation is left while its message still waits, so the sending can't depend on the
    // page that is open.
    await page.goBack()
    await context.setOffline(false)
    // The sentence sent with a line and the one written without make two.
    await expect.poll(sent).toBe(before + 2)

    await go(page, '/pages/messages/index')
    await page.getByText('隧道里的第一句').waitFor()
    await go(page, chat)
    await context.setOffline(true)
    await write('应用关闭前的一句')
    await page.getByRole('button', { name: '更多' }).tap()
    // The wait is set up before the tap that opens the chooser, because the event isn't repeated
    // for somebody who listens late.
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: '照片' }).tap()
    await (await chooser).setFiles('public/static/messages/logo.png')
    const kept = () => page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('__velk_outbox__')).length)
    // The sentence and the picture wait as two entries in the storage, and the picture's data as
    // one file beside them.
    await expect.poll(kept).toBe(2)
    expect(await keptPictures(page)).toBe(1)
    await field.fill('没有写完的')
    await go(page, '/pages/messages/index')
    await page.getByRole('img', { name: '发送中' }).waitFor()
    await page.getByText('林老师').waitFor()
    // Only the page is closed. The context keeps the storage, and the line returns while no app is
    // running, so the next start has to find and send what waits.
    await page.close()
    await context.setOffline(false)
    const again = await openAs(1003, '/pages/tabs/mine', { context })
    // The sentence and the picture bring the total from two to four. The draft isn't among them:
    // it must be back in the field, unsent. Once the picture has arrived, its file is removed.
    await expect.poll(sent).toBe(before + 4)
    await expect.poll(() => keptPictures(again.page)).toBe(0)
    await go(again.page, chat)
    await again.page.getByText('应用关闭前的一句').last().waitFor()
    expect(await again.page.getByPlaceholder('说点什么…').inputValue()).toBe('没有写完的')
    await close()
  })

  it('leaves after a while behind other apps, and comes back when its tab does or is loaded anew', async () => {
    const { page, hearsPush, close } = await enter(1003)
    // A tenth of a second in the background is made enough to leave, so the test needn't sit out a
    // longer delay.
    await page.evaluate(() => localStorage.setItem('wsBackgroundPolicy', '@json:{"disconnectMs":100}'))
    // The answer to a push tells how many sockets this person has. These pushes may be counted by
    // the app too, which does no harm, as `hearsPush` compares with a fresh count.
    const sockets = async () => (await dev<{ sockets: number }>('push', { uid: 1003, name: 'onMsg_check' })).sockets
    const address = await serviceAddress()
    const restart = () => restartService(address)
    // The app is hidden twice. First the service sees it leave by itself, down to 0 sockets; then
    // the service is restarted meanwhile and knows nothing of it. Both times it must be back
    // within 10 seconds of being shown.
    for (const forget of [() => expect.poll(sockets).toBe(0), restart]) {
      await setHidden(page, true)
      await forget()
      await setHidden(page, false)
      const since = Date.now()
      await hearsPush()
      expect(Date.now() - since).toBeLessThan(soon)
    }
    await page.reload()
    await hearsPush()
    await close()
  })

  it('opens the page that a push message names', async () => {
    const { page, close } = await openApp()
    // The leading slash decides: without it the same path ends at the title of the play tab, with
    // it at the tab that was named.
    const paths = [['pages/tabs/mine', '下棋'], ['/pages/tabs/mine', '我的'], ['/pages/world/event-hub', '赛事库']] as const
    for (const [path, title] of paths) {
      await page.evaluate(`kit.push({ type: 'click', payload: '{"path":"${path}"}' })`)
      await page.waitForFunction((text) => document.title === text, title)
    }
    await close()
  })
})

describe('an account', () => {
  it('that signs in elsewhere leaves the first app on the login page', async () => {
    const first = await enter(1007)
    // The first app is watched while the second signs in, since the notice might be gone again if
    // one looked only afterwards.
    const [second] = await Promise.all([enter(1007), first.page.getByText('账号在其他地方登录').waitFor()])
    await first.page.locator('[data-page="pages/login/index"]').waitFor()
    await first.page.waitForTimeout(1500)
    // Lists the pages that are in the document at all, also those beneath the top one. After 1.5
    // seconds the login page must be alone, with nothing of the account behind it.
    const pages = () => first.page.locator('[data-page]').evaluateAll((boxes) => boxes.map((box) => box.getAttribute('data-page')))
    expect(await pages()).toEqual(['pages/login/index'])
    await first.page.reload()
    expect(await first.page.evaluate(() => localStorage.getItem('userinfo'))).toBeNull()
    await second.hearsPush()
    await first.close()
    await second.close()
  })

  it('can’t be entered by somebody who knows only its number', async () => {
    // The owner is connected first, so the stranger tries an account that is in use, over a bare
    // client without the app. Both the entry by number and a request without entry are refused,
    // and the owner's connection must go on as before.
    const { hearsPush, close } = await enter(1008)
    const stranger = new Client(await serviceAddress())
    await stranger.connect()
    expect(await stranger.request('connector.entryHandler.enter', { cver: 4, uid: 1008 })).toMatchObject({ errno: 50002 })
    expect(await stranger.request('ws.wsHandler.getCommonData', { uid: 1008 })).toMatchObject({ errno: 50001 })
    stranger.close()
    await hearsPush()
    await close()
  })
})

describe('what an app reports', () => {
  const events = async (uid: number) => {
    const rows = await dev<{ event: string; fields: Record<string, string> }[]>('events', { uid })
    // Makes one line of a report, such as `js_error pages/tabs/play a fault`. A launch has neither
    // route nor message, and the trim takes away the blanks that these leave.
    return rows.reverse().map(({ event, fields }) => [event, fields.route ?? '', fields.message ?? ''].join(' ').trim())
  }

  it('are its launches, its errors, and a run that ended in a crash', async () => {
    const { page, context, close } = await enter(1004)
    // Thrown from a timer, the error belongs to the page as an unhandled rejection. Returned to
    // `evaluate`, it would fail the test instead.
    await page.evaluate(() => void setTimeout(() => Promise.reject(new Error('a fault'))))
    await expect.poll(() => events(1004)).toHaveLength(2)
    // The browser kills the page at this address, so the navigation itself rejects, which is
    // expected. The next page in the same context finds the traces and reports the crash.
    await page.goto('chrome://crash').catch(() => {})
    const next = await openApp('/', { context })
    await expect.poll(() => events(1004)).toHaveLength(4)
    const told = ['app_launch', 'js_error pages/tabs/play a fault', 'app_abnormal_exit pages/tabs/play', 'app_launch']
    // The crash and the new launch may arrive in either order, so both lists are sorted before
    // they are compared.
    expect((await events(1004)).sort()).toEqual(told.sort())
    await next.close()
    await close()
  })

  it('is cured by one reload when a page belongs to an older build', async () => {
    const { page, close } = await openApp()
    let loads = 0
    page.on('load', () => loads++)
    // The script of the login page is answered with 404, as if a newer build had replaced it. The
    // load counter was attached after the first load, so it starts from 0.
    await page.route('**/assets/login-*.js', (route) => route.fulfill({ status: 404 }))
    // The timer lets `evaluate` return before the page reloads, which would otherwise break off
    // the call.
    const openLogin = () => page.evaluate(() => void setTimeout(() => (location.hash = '#/pages/login/index')))
    await openLogin()
    await expect.poll(() => loads).toBe(1)
    await openLogin()
    // The script is still not there after the reload. A second later the count must still be 1, or
    // the app would reload without end.
    await page.waitForTimeout(1000)
    expect(loads).toBe(1)
    await close()
  })
})
