/*
 * Seats two test phones at one game, either by having both search for a match or by having red
 * create a room that black joins. Requests are sent without awaiting them; `service.pass(100)`
 * then lets the replies and pushes come in before the next step reads what they left in the
 * phones' state.
 */
import { routeCreateHydzRoom, routeUpdateRoom } from '@/core/protocol/routes'
import { TestPhone, type TestService } from './test-phone'

const rule = { gametime: 600, steptime: 60, readtime: 30, addsecond: 0, firststep: [3, 30] as [number, number] }

/** Two phones with a game before them. */
export interface TestTable {
  red: TestPhone
  black: TestPhone
}

/** Both have searched for each other. */
export async function ratedTable(service: TestService, uids = [1003, 1004]): Promise<TestTable> {
  const phones = uids.map((uid) => new TestPhone(service, uid))
  for (const { match } of phones) {
    match.bind()
    void match.startMatch()
    await service.pass(100)
  }
  // `opened[0]` is filled by the searches above, so this loop can't be merged into the first one.
  for (const { room, opened } of phones) void room.enterRoom({ roomID: opened[0], skipJoinRoom: true })
  await service.pass(100)
  const [first, second] = phones
  // Either phone may have been given red, so the sides come from the state and not from the order
  // of `uids`.
  return first.state.mySide === 'red' ? { red: first, black: second } : { red: second, black: first }
}

/** Red has created the room, black has joined it; `layout` is the first position. */
export async function friendTable(service: TestService, layout = ''): Promise<TestTable> {
  const [red, black] = [1003, 1004].map((uid) => new TestPhone(service, uid))
  void red.line.sendMessage(routeCreateHydzRoom, { type: 'hydz', role: 1, timeRule: rule }).then(({ data }) =>
    red.room.enterRoom({ roomID: String(data.roomID), skipJoinRoom: true }))
  await service.pass(100)
  // Goes out before black joins and both report ready, so that the position is there when the game
  // starts.
  if (layout) void red.line.sendMessage(routeUpdateRoom, { initMap: layout })
  void black.room.enterRoom({ roomID: red.state.roomID })
  await service.pass(100)
  await startGame(service, { red, black })
  return { red, black }
}

export async function startGame(service: TestService, { red, black }: TestTable): Promise<void> {
  for (const { line } of [red, black]) void line.sendMessage(routeUpdateRoom, { status: 1 })
  await service.pass(100)
}
