/*
 * Drives the room navigation over a fake stack of pages, which the mocked page functions replace
 * with a new array at each step. `openRoom` also plays the part of the room page: it takes the
 * arguments and registers what the page tells of itself. The tests then read the stack, the toasts
 * and the takeover events.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { toast } from '@/kit/dialogs'
import { on } from '@/kit/events'
import type { Page } from '@/kit/pages'
import { markRoomFinished, takeRoomFinished } from './finished-room'
import { takeRoomArgs } from './room-args'
import { inviteRoomTakeoverEvent, isInRoom, navigateToRoom, openRoomPage, registerRoomPage } from './room-navigation'

let pages: Page[]
let canOpen: boolean
/**
 * Makes a new object each time, so comparing by identity tells a page that was kept from one that
 * was loaded again.
 */
const toPage = (url: string): Page => ({ id: Math.random(), route: url.replace(/^\//, ''), query: {}, url })

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))
vi.mock('@/kit/pages', () => ({
  getPages: () => pages,
  async openPage(url: string) {
    if (!canOpen) throw new Error('load')
    pages = [...pages, toPage(url)]
  },
  async replacePage(url: string, old = pages.at(-1)) {
    pages = [...pages.filter((page) => page !== old), toPage(url)]
  },
  async relaunch(url: string) {
    pages = [toPage(url)]
  },
  async goBack(count: number) {
    pages = pages.slice(0, -count)
  },
}))

const takeover = vi.fn()
const stop = on(inviteRoomTakeoverEvent, takeover)
afterEach(() => vi.useRealTimers())

beforeEach(() => {
  vi.clearAllMocks()
  pages = [toPage('pages/tabs/play')]
  canOpen = true
})

const routes = () => pages.map(({ route }) => route.split('/').at(-1)).join(' ')

async function openRoom(roomID: string, state: { isPlaying?: boolean; exiting?: boolean } = {}): Promise<void> {
  await openRoomPage(`/pages/play/room?mode=hydz&roomID=${roomID}`)
  // Taken at once, as the real page does on loading, so that no pending arguments are left for the
  // test's later steps.
  takeRoomArgs()
  registerRoomPage(pages.at(-1)!, { roomID, isPlaying: true, exiting: false, ...state })
}

it('opens the room page with what it has to know, once', async () => {
  // The query is untidy on purpose: `roomID` has to be decoded to "a b", and a bare `match`
  // becomes an empty text.
  await openRoomPage('/pages/play/room?mode=qlcp&&=x&roomID=a%20b&match')
  expect([routes(), pages[1].url]).toEqual(['play room', '/pages/play/room'])
  expect(takeRoomArgs()).toMatchObject({ mode: 'qlcp', roomID: 'a b', match: '' })
  expect(takeRoomArgs()).toBeNull()
  vi.useFakeTimers()
  void openRoomPage('/pages/play/room?create=1')
  // Arguments stay fresh for 15 seconds, and without a `roomID` none are put into the session, so
  // after 16 nothing is left.
  await vi.advanceTimersByTimeAsync(16_000)
  expect(takeRoomArgs()).toBeNull()
})

it('comes back to the room that is open beneath', async () => {
  await openRoom('7')
  // Keeps the tab and the room page and lays one other page over them.
  const above = (route: string) => (pages = [...pages.slice(0, 2), toPage(route)])
  above('pages/play/spectate-guide')
  expect(isInRoom()).toBe(true)
  above('pages/user/profile')
  expect(isInRoom()).toBe(false)
  // The first call goes back one page. The second waits its turn, finds room 7 on top and does
  // nothing.
  await Promise.all([navigateToRoom('/pages/play/room?roomID=7'), openRoomPage('/pages/play/room?roomID=7')])
  expect([routes(), isInRoom(), takeover.mock.calls.length]).toEqual(['play room', true, 0])
})

it('has one room page at a time, and leaves no running game for another room', async () => {
  await openRoom('7')
  const first = pages[1]
  await openRoomPage('/pages/play/room?roomID=8')
  expect([pages[1] === first, vi.mocked(toast).mock.lastCall]).toEqual([true, ['您有未结束的对局，请先处理']])

  // The service has taken the user there already.
  pages = [...pages, toPage('pages/user/profile')]
  // Unlike `openRoomPage`, this goes ahead although room 7 is being played: the old page hears the
  // takeover event and is replaced. The mock puts the new one at the end, hence "play profile
  // room".
  await navigateToRoom('/pages/play/room?roomID=8')
  expect([routes(), pages.includes(first), takeover.mock.calls.length]).toEqual(['play profile room', false, 1])

  // A page that is exiting doesn't count as open, so the same room gets a new page.
  registerRoomPage(pages.at(-1)!, { roomID: '8', isPlaying: false, exiting: true })
  const second = pages.at(-1)
  await openRoomPage('/pages/play/room?roomID=8', 'redirectTo')
  expect([routes(), pages.at(-1) === second]).toEqual(['play profile room', false])
})

it('lets a friend who has left after the game come back to the room for the next one', async () => {
  markRoomFinished('7')
  await openRoomPage('/pages/play/room?mode=hydz&roomID=7&role=3')
  // The mark is gone because opening the room clears it; otherwise the new page would take its
  // room for finished.
  expect([routes(), takeRoomFinished('7')]).toEqual(['play room', false])
})

it('starts the app anew on the room when its page can’t be opened over the others', async () => {
  canOpen = false
  await openRoomPage('/pages/play/room?roomID=7')
  expect(routes()).toBe('room')
  stop()
})
