/*
 * Runs the offer to return to a room on a manual clock, with its surroundings faked. The fakes
 * read `reply`, `route`, `isInRoom` and `uid` at each call, so a test can change them halfway
 * through. Most tests start a check with `enter`, then look at which questions were asked and
 * where the user was taken.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { errnoNotInRoom } from '@/core/protocol/errno'
import type { PlayData, PlayPayload, RoomType } from '@/core/protocol/room'
import type { RoomReply } from '../play-data'
import { createRoomResume, type RoomResume } from './room-resume'

let clock: ManualClock
let resume: RoomResume
let reply: RoomReply | Error
let route: string
let isInRoom: boolean
let uid: string
const showModal = vi.fn(async (_question: { signal: AbortSignal }) => true)
const navigate = vi.fn()
const setAccountStatus = vi.fn()

function inRoom(roomID: number, roomType: RoomType, isplaying: 0 | 1, role: PlayPayload['role'] = 1): RoomReply {
  const playData: PlayData = {
    roomID, roomType, players: [null, null], observes: [], observesLength: 0, messageContent: [],
    vote_undo_last_count: [3, 3], vote_peace_last_count: [3, 3], forbiddenUids: [], initMap: '',
  }
  return { errno: 0, message: '', data: { playData, role, isplaying, roomType } }
}

beforeEach(() => {
  // This clears the calls but keeps the answers: what one test makes `showModal` return stays for
  // the next, so a test that depends on the answer sets its own.
  vi.clearAllMocks()
  clock = new ManualClock()
  ;[reply, route, isInRoom, uid] = [inRoom(7, 'QLCP', 1), 'pages/tabs/play', false, '1003']
  // Made anew for each test, so that no room asked about or left in one is remembered in the next.
  resume = createRoomResume({
    clock, setAccountStatus, showModal, navigate,
    rooms: { getPlayData: () => (reply instanceof Error ? Promise.reject(reply) : Promise.resolve(reply)) },
    getUid: () => uid,
    getTopRoute: () => route,
    isInRoom: () => isInRoom,
  })
})

async function enter(): Promise<void> {
  // Not awaited, because the clock moves only on the next line and whatever waits for it would
  // never end.
  void resume.maybeResumePlayingGame()
  await clock.advance(6000)
}

it.each<[string, RoomReply, string, string]>([
  ['a running game', inRoom(7, 'QLCP', 1), '对局恢复', '/pages/play/room?mode=qlcp&roomID=7&seated=1'],
  ['a game that he watches', inRoom(8, 'AI', 1, 3), '对局恢复', '/pages/play/room?mode=guanka&roomID=8&role=3'],
  ['a friend room that waits', inRoom(9, 'HYDZ', 0), '房间恢复', '/pages/play/room?mode=hydz&roomID=9&seated=1'],
])('offers the way back to %s', async (_name, answer, title, url) => {
  reply = answer
  await enter()
  expect(showModal).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title, cancelText: '留在当前页' }))
  expect(navigate).toHaveBeenCalledExactlyOnceWith(url)
})

// The setup alone would lead to a question about room 7; each case spoils one condition of it.
it.each<[string, () => void]>([
  ['without a login', () => { uid = '' }],
  ['on the login page', () => { route = 'pages/login/index' }],
  ['in a room', () => { isInRoom = true }],
  ['without a room', () => { reply = { errno: errnoNotInRoom, message: '', data: null } }],
  ['after a rated game', () => { reply = inRoom(7, 'QLCP', 0) }],
  ['without an answer', () => { reply = new Error('socket closed') }],
  ['from a room that he has just left', () => resume.markRoomLeft(7)],
])('asks nobody %s', async (_name, change) => {
  change()
  await enter()
  expect(showModal).not.toHaveBeenCalled()
})

it('takes the question back when the page of the room has come', async () => {
  // The question stays open until its signal aborts and then counts as declined, like a dialog
  // that is closed from outside.
  showModal.mockImplementation(({ signal }) => new Promise((answer) => signal.addEventListener('abort', () => answer(false))))
  await enter()
  isInRoom = true
  await clock.advance(1000)
  isInRoom = false
  showModal.mockImplementation(async () => true)
  // Room 7 is asked about again within the minute, so a question that was taken back doesn't count
  // as a refusal.
  await enter()
  expect([showModal.mock.calls.length, navigate.mock.calls.length]).toEqual([2, 1])
})

it('asks again only about another room, or after a minute', async () => {
  showModal.mockResolvedValue(false)
  await enter()
  await enter()
  expect(showModal).toHaveBeenCalledTimes(1)
  reply = inRoom(8, 'HYDZ', 0)
  resume.markRoomLeft(8)
  // Room 8 is left at 12 seconds. The check that starts at 62 is only 50 to 56 seconds later and
  // still passes it over, with no room in the account status; the one that starts at 78 is past
  // the minute and asks.
  await clock.advance(50_000)
  await enter()
  expect([showModal.mock.calls.length, setAccountStatus.mock.lastCall]).toEqual([1, [{ isPlaying: false, roomId: null }]])
  await clock.advance(10_000)
  await enter()
  expect([showModal.mock.calls.length, setAccountStatus.mock.lastCall]).toEqual([2, [{ isPlaying: false, roomId: '8' }]])
  expect(navigate).not.toHaveBeenCalled()
})

it('tells whoever has stayed elsewhere that his friend is ready', async () => {
  reply = inRoom(9, 'HYDZ', 0)
  showModal.mockResolvedValue(false)
  await enter()
  showModal.mockResolvedValue(true)
  // Room 9 was declined just before, yet the call asks about it again, with a text of its own.
  void resume.callBack()
  await clock.advance(6000)
  expect(showModal).toHaveBeenLastCalledWith(expect.objectContaining({ content: '对手已准备，正在等您开局，是否返回房间？' }))
  expect(navigate).toHaveBeenCalledOnce()
})

it('takes nobody into the game of the account that was signed in before', async () => {
  showModal.mockImplementation(async () => {
    // The account changes while the question is open, so the yes no longer belongs to the user
    // whose room it was.
    uid = '1004'
    return true
  })
  await enter()
  expect(navigate).not.toHaveBeenCalled()
})
