/*
 * Runs the room's features together, without a component, against a local service with two
 * players. Red's side is the page under test, built in an effect scope from the same functions
 * that a page uses; black acts through his own connection. The mocks send toasts and relaunches
 * into `heard`, so its order shows what the user met first. Time moves only through `pass`, which
 * drives the page's timers and the service's clock one after the other.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { routeGetPlayData, routeVote } from '@/core/protocol/routes'
import { emitResumed } from '@/network/connection/resumed'
import { ratedTable, type TestTable } from '@/services/play/testing/test-table'
import { sessionState } from '@/utils/session'
import { LocalService } from '../../../../service/testing/local-service'
import { useRoomGame } from './room-game'
import { useRoomTable } from './table'
import { useRoomVotes } from './votes/votes'
import { useRoomEntry } from './ways/entry'
import { useRoomLeaving } from './ways/leaving'

/**
 * Vitest lifts `vi.mock` above the imports, so what the factories use has to be hoisted with them.
 */
const heard = vi.hoisted((): string[] => [])
const line = vi.hoisted(() => ({ isOpen: true }))
const page = vi.hoisted(() => ({}))
let service: LocalService
let table: TestTable
let scope: EffectScope

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => heard.push(text) }))
vi.mock('@/kit/pages', () => ({
  getPages: () => [page], urlBelow: () => undefined, usePage: () => page, onPage: () => {}, goBack: async () => {},
  relaunch: async (url: string) => heard.push(url),
}))
vi.mock('@/page-services', () => ({}))
vi.mock('@/wiring', () => ({
  // A getter, because `table` is made anew before each test; a plain property would be read once,
  // before there is any table.
  get roomService() { return table.red.rooms },
  untoldEndings: { tell: async () => {} },
  get socketClient() { return table.red.line.pushes },
  connectionManager: { watchLine: () => () => {} },
  ensureSocketConnected: async () => {
    if (!line.isOpen) throw new Error('socket not connected')
  },
  roomResume: { markRoomLeft: () => {} },
  serviceTime: { now: () => service.clock.now() },
  probeConnectionFromPage: async () => 'ok',
  soundPlayer: { getSettings: () => ({ recvMsg: true }) },
}))

beforeEach(async () => {
  heard.length = 0
  line.isOpen = true
  service = new LocalService()
  table = await ratedTable(service)
  sessionState.uid = table.red.uid
  scope = effectScope()
  // Faked only after the table is set up, so that `ratedTable` still runs on real timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
})
afterEach(() => {
  // Stopped while the service is still open, because the end of the scope makes the page leave its
  // room.
  scope.stop()
  service.close()
  vi.useRealTimers()
})

/** Red's page of the room. */
function openPage() {
  const args = { mode: 'qlcp', roomID: table.red.opened[0], seated: '1' }
  return scope.run(() => {
    const game = useRoomGame()
    const seats = useRoomTable(game, args)
    const leaving = useRoomLeaving(game, seats)
    const clubSeat = { asksPassword: false, offer: async () => {}, onPassword() {} }
    return { game, seats, leaving, entry: useRoomEntry(game, { table: seats, leaving, clubSeat }, args), votes: useRoomVotes(game, seats) }
  })!
}

async function pass(ms: number): Promise<void> {
  // The page's timers go first, so that what they send is there when the service's clock moves.
  // The last step of 0 ms lets the page handle what came back.
  await vi.advanceTimersByTimeAsync(ms)
  await service.pass(ms)
  await vi.advanceTimersByTimeAsync(0)
}

it('enters its room as soon as the network is there, and gives nothing up before', async () => {
  line.isOpen = false
  const { seats, leaving } = openPage()
  await pass(7000)
  // Seven seconds without a network bring one message, and the page still waits to enter.
  expect([heard, leaving.exiting, seats.roomPhase]).toEqual([['连接失败，请检查网络'], false, 'entering'])
  line.isOpen = true
  emitResumed()
  await pass(100)
  // The count is still 1: coming back adds no further message.
  expect([seats.roomPhase, seats.meSlot?.uid, heard.length]).toEqual(['playing', String(table.red.uid), 1])
})

it('leaves a room that the service refuses', async () => {
  // Only the request for the play data is refused; null leaves other routes to the service.
  table.red.line.override = (route) => (route === routeGetPlayData ? { errno: 40000, message: '房间不存在', data: null } : null)
  openPage()
  await pass(100)
  await pass(1000)
  // The reason is told before the page changes.
  expect(heard).toEqual(['房间不存在', '/pages/play/match'])
})

it('refuses for a user who gives no answer, and tells him the answer to his own question', async () => {
  const { votes, seats } = openPage()
  await pass(100)
  table.red.play('h2e2')
  await pass(100)
  table.black.play('h7e7')
  await pass(100)
  void table.black.line.sendMessage(routeVote, { type: 1 })
  await pass(100)
  expect([votes.votePrompt?.type, seats.movesIndex]).toEqual([1, 2])
  const answers: unknown[] = []
  table.black.line.pushes.on('onMsg_voteApply', ({ data }) => answers.push(data))
  // The prompt counts down from 10 in steps of a second and answers with a refusal at 0, which
  // black then receives.
  await pass(10_000)
  expect([votes.votePrompt, answers]).toEqual([null, [{ type: 1, result: 1, agree: false }]])

  void votes.submitVote(2)
  await pass(100)
  // Two moves are fewer than the 13 for a draw, so a warning comes but the request is still sent.
  // Of 3 draws 2 are left, because the waiting one is already taken off.
  expect([votes.voteWait?.type, votes.qiuheTimes]).toEqual([2, 2])
  void table.black.rooms.voteApply({ type: 2, agree: true })
  await pass(100)
  expect([votes.voteWait, seats.roomPhase, heard]).toEqual([null, 'finished', ['当前回合较少，求和可能被拒绝', '对方同意求和']])
})
