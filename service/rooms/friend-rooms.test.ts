/*
 * Plays through the life of a friends' room over the socket: joining, agreeing on a layout,
 * playing, leaving, losing the connection, being put out, and talking. Before each test a new
 * service gets a manual clock and a fake engine, and 1001 creates a room that 1002 has not yet
 * joined. Time moves when a test advances the clock, which lets the tests check both sides of a
 * time limit. The messages that a player has heard are taken with `next`, so the order in which a
 * test asks for them matters.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { PlayPayload, UntoldEnding } from '@/core/protocol/room'
import { FakeEngine } from '../testing/fake-engine'
import { Player, playOn } from '../testing/player'
import { startService, type TestService } from '../testing/start'

/**
 * Compares nothing but the code. With 0 it stands for success.
 */
const refused = (errno: number) => expect.objectContaining({ errno })
const timeRule = { gametime: 600, steptime: 60, readtime: 30, addsecond: 0, firststep: [3, 30] }

let clock: ManualClock
let service: TestService
let host: Player
let guest: Player
let roomID: number
beforeEach(async () => {
  clock = new ManualClock()
  service = await startService({}, { clock, engine: () => new FakeEngine() })
  host = await Player.enter(service, 1001)
  guest = await Player.enter(service, 1002)
  // Role 2 is the second chair, so the guest who joins without a role gets the first one and plays
  // red. Role 3 watches.
  roomID = (await host.ask<{ roomID: number }>('createHydzRoom', { type: 'hydz', role: 2, timeRule })).data.roomID
  host.roomID = guest.roomID = roomID
})
afterEach(() => service.close())

/**
 * The facts come last, so they can add a role or replace the room.
 */
const join = (player: Player, facts: object = {}) => player.ask<PlayPayload>('joinRoom', { roomID, ...facts })
const ready = (player: Player) => player.ask('updateRoom', { status: 1 })
/**
 * Gives a uid and a status for each chair, red first. A status of 504 means ready, 0 not yet.
 */
const seats = async () => (await host.state()).playData.players.map((player) => player && [player.uid, player.status])

it('brings friends together by number, for one game after the other', async () => {
  expect(String(roomID)).toMatch(/^[1-9]\d{5}$/)
  expect(await join(guest)).toMatchObject({ errno: 0, data: { isplaying: 0, role: 1, roomType: 'HYDZ', playData: { creatorID: 1001, time_rule: { name: '用完读秒' } } } })
  expect((await host.next('onMsg_userEnter')).data).toMatchObject({ uid: 1002, role: 1 })
  // He already has his place, so joining again is refused, but the answer still carries the room.
  expect(await join(guest)).toMatchObject({ errno: 51001, data: { playData: { roomID } } })

  const layout = '4k4/R8/9/9/9/9/9/9/9/3K5 w'
  expect(await guest.ask('updateRoom', { initMap: layout })).toEqual(refused(40300))
  // In the first the kings face each other on an open file, in the second red could take the king
  // at once, in the third a red pawn stands on its own back rank, and the last is no layout at
  // all.
  for (const wrong of ['4k4/9/9/9/9/9/9/9/9/4K4 w', 'R3k4/9/9/9/9/9/9/9/9/3K5 w', '4k4/9/9/9/9/9/9/9/9/P2K5 w', 'x']) {
    expect(await host.ask('updateRoom', { initMap: wrong }), wrong).toEqual(refused(40000))
  }
  expect(await host.ask('updateRoom', { initMap: layout })).toEqual(refused(0))
  expect((await guest.next('onMsg_updateRoom')).data).toEqual({ initMap: layout })
  await ready(guest)
  expect((await host.next('onMsg_updateRoom')).data).toEqual({ initMap: layout })
  expect((await host.next('onMsg_updateRoom')).data).toEqual({ status: 1, uid: 1002 })
  expect(await seats()).toEqual([[1002, 504], [1001, 0]])
  // He has agreed to what he saw.
  await host.ask('updateRoom', { initMap: layout })
  // Sending a layout takes back the guest's consent, even though it is the same one as before.
  expect(await seats()).toEqual([[1002, 0], [1001, 0]])
  await ready(guest)
  await ready(host)
  expect((await guest.next('onMsg_gameStart')).data).toMatchObject({ roomID, roomType: 'HYDZ', role: 1, isplaying: 1, playData: { chessid_map: layout } })

  // Check upon check, seven times: the last warning comes with the answer to the sixth.
  const round = ['a8a9', 'e9e8', 'a9a8', 'e8e9']
  // Two rounds hold four checks, `a8a9` is the fifth, and the black king steps aside once more.
  await playOn([guest, host], [...round, ...round, 'a8a9', 'e9e8'])
  expect(await guest.move('a9a8')).toMatchObject({ errno: 0, message: '您已长将6次，第7次将被判负' })
  // The second of these moves is the seventh check, which loses the game for red.
  await playOn([host, guest], ['e8e9', 'a8a9'])
  const { data } = await host.next('onMsg_gameEnd')
  expect(data).toMatchObject({ gameOver: { result: 2, reason: '长将判负' }, plenk_game_end_data: { nextNum: -1 } })
  const waiting = await host.state()
  expect(waiting).toMatchObject({ isplaying: 0, playData: { initMap: layout } })
  // The chosen layout stays with the room for the next game, while the position of a running game
  // is gone.
  expect(waiting.playData).not.toHaveProperty('chessid_map')
  expect(await seats()).toEqual([[1002, 0], [1001, 0]])
})

it('lets the creator stand up and sit down, and put others out', async () => {
  await join(guest)
  await host.ask('leaveRoom', { roomID })
  // Standing up and watching leaves him the creator, as he is back before the room would pass on.
  expect(await join(host, { role: 3, byCreator: 1 })).toMatchObject({ data: { role: 3, playData: { creatorID: 1001 } } })
  await guest.ask('leaveRoom', { roomID })
  await join(host, { byCreator: 1 })
  await join(guest)
  // Longer than the 3 s after which a creator who stays away loses the room. The chairs are now
  // swapped, because he sat down first.
  await clock.advance(10_000)
  expect(await seats()).toEqual([[1001, 0], [1002, 0]])
  expect(guest.heard('onMsg_changeCreator')).toBe(false)

  expect(await guest.ask('kickRoom', { kickUid: 1001 })).toEqual(refused(40300))
  expect(await host.ask('kickRoom', { kickUid: 1002 })).toEqual(refused(0))
  expect((await guest.next('onMsg_kickRoom')).message).toBe('您已被请出座位，转为旁观')
  // Claiming to be the creator doesn't help somebody who isn't: he comes in as a watcher.
  expect(await join(guest, { role: 3, byCreator: 1 })).toMatchObject({ data: { role: 3, playData: { observesLength: 1 } } })
})

it('goes to whoever stays, and closes when nobody does', async () => {
  await join(guest)
  await host.ask('leaveRoom', { roomID })
  await clock.advance(3000)
  expect((await guest.next('onMsg_changeCreator')).message).toBe('由于房主离开，您成为该房间的房主')
  expect((await guest.state()).playData.creatorID).toBe(1002)
  expect(await guest.ask('leaveRoom', { roomID: roomID + 1 })).toMatchObject({ errno: 40000, message: '房间不存在' })
  await guest.ask('leaveRoom', { roomID })
  expect(await guest.ask('getPlayData')).toEqual(refused(51004))
  // An empty room waits for a while, so he can still come back to it.
  await clock.advance(9000)
  expect(await join(guest)).toEqual(refused(0))
  guest.client.close()
  // One second short of the ten minutes the room still exists. After the host has left again, the
  // full 600 s close it.
  await clock.advance(599_000)
  expect((await join(host, { role: 3 })).errno).toBe(0)
  await host.ask('leaveRoom', { roomID })
  expect(await host.ask('findRoom', { roomID })).toEqual(refused(0))
  await clock.advance(600_000)
  expect(await host.ask('findRoom', { roomID })).toMatchObject({ errno: 51003, message: '房间不存在' })
  expect(await join(host)).toMatchObject({ errno: 51003, message: '房间不存在' })
})

it('leaves nobody waiting for somebody whose app is closed', async () => {
  await join(guest)
  await ready(host)
  host.client.close()
  await guest.next('onMsg_userOutLine')
  // Both are ready, and one isn't there.
  expect(await ready(guest)).toEqual(refused(0))
  expect(await guest.state()).toMatchObject({ isplaying: 0, playData: { creatorID: 1001, players: [{ uid: 1002 }, { uid: 1001, isLogin: false }] } })
  // Together with the next second this makes 25, the time after which the room passes from a
  // creator whose connection is lost.
  await clock.advance(24_000)
  expect(guest.heard('onMsg_changeCreator')).toBe(false)
  await clock.advance(1000)
  expect((await guest.next('onMsg_changeCreator')).message).toBe('由于房主离开，您成为该房间的房主')
  // These bring the absence to 119 s. His seat is still kept, and one second more, at 120, clears
  // it.
  await clock.advance(94_000)
  expect((await guest.state()).playData.players[1]).toMatchObject({ uid: 1001 })
  await clock.advance(1000)
  await guest.next('onMsg_leaveRoom')
  expect((await guest.state()).playData).toMatchObject({ players: [{ uid: 1002 }, null], observesLength: 0 })

  // He watches when he is back, and may sit down again.
  await host.comeBack(service)
  // `here` tells the service that he is looking at the room again. His seat is gone by now, and
  // the room stays with the guest.
  expect((await host.ask<PlayPayload>('getPlayData', { here: 1 })).data).toMatchObject({ role: 3, playData: { creatorID: 1002 } })
  await host.ask('leaveRoom', { roomID })
  await join(host)
  // The guest has been ready all along, so this is enough to begin the game.
  await ready(host)
  await guest.next('onMsg_gameStart')
})

it('begins the game when the one who was elsewhere comes back to the room', async () => {
  await join(guest)
  await ready(host)
  await host.comeBack(service)
  await ready(guest)
  expect((await host.next('onMsg_updateRoom')).data).toEqual({ status: 1, uid: 1002 })
  // He is connected again and gets the room's messages, but doesn't count as present until he asks
  // for the room with `here`.
  expect(await guest.state()).toMatchObject({ isplaying: 0, playData: { players: [{}, { uid: 1001, isLogin: false }] } })
  expect((await host.ask<PlayPayload>('getPlayData', { here: 1 })).data.isplaying).toBe(1)
  await guest.next('onMsg_gameStart')

  // Who leaves it by himself knows how it has ended.
  await host.ask('leaveRoom', { roomID })
  await guest.next('onMsg_gameEnd')
  const untold = async (player: Player) => (await player.ask<UntoldEnding[]>('getUntoldEndings')).data.length
  // The guest's ending counts as untold although the message has reached him. It is gone when he
  // asks for it, not when it is sent.
  expect([await untold(host), await untold(guest)]).toEqual([0, 1])
})

it('keeps nobody from another room who no longer sees his own', async () => {
  const friend = await Player.enter(service, 1003)
  const { data } = await friend.ask<{ roomID: number }>('createHydzRoom', { type: 'hydz', role: 1, timeRule })
  expect(await host.ask('joinRoom', data)).toEqual(refused(51001))
  await host.comeBack(service)
  // After coming back he is still bound to his old room by his seat, but as he isn't looking at
  // it, the next line may take him elsewhere.
  expect(await join(host)).toMatchObject({ errno: 51001, data: { role: 2 } })
  expect(await host.ask('joinRoom', data)).toMatchObject({ errno: 0, data: { role: 2, playData: data } })
})

it('carries the talk of everybody, unless he is muted', async () => {
  await join(guest)
  const [watcher, other] = [await Player.enter(service, 1003), await Player.enter(service, 1004)]
  // Both chairs are taken, so these two become watchers.
  for (const player of [watcher, other]) await join(player)
  const say = (player: Player, content = '你好') => player.ask('userChat', { content, name: '' })
  await say(guest)
  await say(watcher, '红棋胜！')
  // A message from a seated player carries his chair, one from a watcher doesn't.
  expect([(await guest.next('onMsg_userChat')).data, (await guest.next('onMsg_userChat')).data]).toEqual([
    { uid: 1002, chairId: 0, nickname: '汉界飞霜', name: '', content: '你好' }, { uid: 1003, nickname: '当头一炮', name: '', content: '红棋胜！' },
  ])

  const mute = (player: Player, forbiddenUid: number) => player.ask('forbidden', { forbiddenUid })
  expect(await mute(watcher, 1004)).toEqual(refused(40300))
  expect(await mute(host, 1003)).toMatchObject({ data: { isForbidden: true } })
  expect([await say(watcher), await say(other)]).toEqual([refused(40000), refused(0)])
  // -1 mutes the watchers as a whole, while the seated guest may go on talking.
  expect(await mute(host, -1)).toMatchObject({ data: { isForbidden: true } })
  expect([await say(other), await say(guest)]).toEqual([refused(40000), refused(0)])
  // The same request for the same uid lifts the ban again.
  expect(await mute(host, 1003)).toMatchObject({ data: { isForbidden: false } })
  // The -1 stays in the list when 1003 is taken off it. Of the seven messages so far the four
  // accepted ones are kept, and the refused ones leave no trace.
  expect((await host.state()).playData).toMatchObject({ forbiddenUids: [-1], messageContent: { length: 4 } })
  // The clock stands still meanwhile, so the twenty fall on one moment, and three get through.
  const flood = await Promise.all(Array.from({ length: 20 }, () => say(guest)))
  expect(flood.filter(({ errno }) => errno === 0)).toHaveLength(3)
})
