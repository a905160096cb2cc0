/*
 * Plays a move by tapping the real board logic on top of the room, with a local service behind it.
 * The same move is tried twice: refused first, then accepted and compared with what black sees. At
 * the end the scope is stopped in place of closing the page.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'
import { useBoardPlay } from '@/board/board-play'
import { routeChessMove } from '@/core/protocol/routes'
import { startFen } from '@/rules/position'
import { ratedTable, type TestTable } from '@/services/play/testing/test-table'
import { sessionState } from '@/utils/session'
import { LocalService } from '../../../../service/testing/local-service'
import { useRoomGame } from './room-game'

const heard = vi.hoisted((): string[] => [])
let service: LocalService
let table: TestTable
let scope: EffectScope

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => heard.push(text) }))
vi.mock('@/page-services', () => ({}))
vi.mock('@/wiring', () => ({
  get roomService() { return table.red.rooms },
  get socketClient() { return table.red.line.pushes },
  roomResume: { markRoomLeft: () => {} },
  serviceTime: { now: () => service.clock.now() },
  probeConnectionFromPage: async () => 'ok',
  soundPlayer: {
    // The tip goes into the same list as the toasts, so the test can tell that the sound comes
    // before the message.
    getSettings: () => ({ recvMsg: true }), playSelect: () => {}, playDrop: () => {}, playGameTip: (kind: string) => heard.push(kind), vibrate: () => {},
    stopAll: () => {},
  },
}))

beforeEach(async () => {
  heard.length = 0
  service = new LocalService()
  table = await ratedTable(service)
  sessionState.uid = table.red.uid
  scope = effectScope()
})
afterEach(() => {
  vi.restoreAllMocks()
  scope.stop()
  service.close()
})

it('is played on the board: a tapped move stands at once, and is gone again when the service refuses it', async () => {
  const { game, board } = scope.run(() => {
    const own = useRoomGame()
    return { game: own, board: useBoardPlay(own) }
  })!
  void game.ctrl.enterRoom({ roomID: table.red.opened[0], skipJoinRoom: true })
  await service.pass(100)
  const move = () => {
    // The taps take their time from the service's clock, 100 ms apart, since hardly any real time
    // passes between them.
    vi.spyOn(Date, 'now').mockReturnValue(service.clock.now())
    board.tap({ x: 7, y: 7 })
    vi.spyOn(Date, 'now').mockReturnValue(service.clock.now() + 100)
    board.tap({ x: 4, y: 7 })
  }
  table.red.line.override = (route) => (route === routeChessMove ? { errno: 40000, message: '不能这样走', data: null } : null)
  move()
  // Checked before the service's clock moves, so the move stands without an answer. The cannon
  // goes from x 7 to x 4, which turns the row `1C5C1` into `1C2C4`.
  expect(game.position).toContain('1C2C4')
  await service.pass(100)
  await nextTick()
  // The refusal puts the starting position back and tells the user why.
  expect([game.position, heard]).toEqual([startFen, ['gameError', '不能这样走']])
  table.red.line.override = () => null
  await service.pass(1000)
  move()
  await service.pass(100)
  expect([table.black.state.position, game.mover]).toEqual([game.state.position, null])

  // Who closes the page leaves his game.
  scope.stop()
  await service.pass(100)
  // Black learns of it through the service: disposing the scope has sent red's leaving.
  expect(table.black.state.gameOver?.raw.gameOver.reason).toBe('红方离开')
})
