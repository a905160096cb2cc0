/*
 * Runs the level entry against a local service whose clock the tests move by hand, with pushes
 * dropped or delayed to reach the less usual paths. The onEntered callback just records the room,
 * so the length of opened tells how often one was handed over.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { pushMatchTable, routeInGuanka } from '@/core/protocol/routes'
import { LocalService } from '../../../../service/testing/local-service'
import { TestPhone } from '../testing/test-phone'
import { GuankaEntryController } from './guanka-entry-controller'

let service: LocalService
let phone: TestPhone
let entry: GuankaEntryController
let opened: object[]
beforeEach(() => {
  service = new LocalService()
  phone = new TestPhone(service, 1004)
  opened = []
  entry = new GuankaEntryController({
    clock: service.clock,
    match: phone.lobby,
    rooms: phone.rooms,
    client: phone.line.pushes,
    ensureConnected: async () => {},
    onEntered: (room) => void opened.push(room),
  })
  entry.bind()
})
afterEach(() => service.close())

const room = { roomID: expect.any(String), mode: 'guanka', num: 1 }

it('opens the room of a level once, and tells why a level stays closed', async () => {
  void entry.enter(2)
  await service.pass(100)
  expect(entry.getState()).toEqual({ entering: false, num: 2, error: '请先通过第 1 关' })
  void entry.enter(1)
  // Ignored: the first call sets entering before its first await, so one room is opened.
  void entry.enter(1)
  await service.pass(100)
  expect(opened).toEqual([room])
  expect(entry.getState()).toEqual({ entering: false, num: 1, error: '' })

  // He is in the game already.
  void entry.enter(1)
  await service.pass(100)
  expect(opened).toEqual([room, room])
})

it('finds the room although nobody told of it', async () => {
  phone.line.copies = (what) => (what.includes(pushMatchTable) ? 0 : 1)
  void entry.enter(1)
  // The 12,000 ms start with the answer, not with the call, so at 11,000 the entry still waits; by
  // 13,000 the limit has passed and the room is found by asking.
  await service.pass(11_000)
  expect([opened.length, entry.getState().entering]).toEqual([0, true])
  await service.pass(2000)
  expect(opened).toEqual([room])
})

it('leaves the room of an entry that was given up', async () => {
  phone.line.delay = 300
  void entry.enter(1)
  await service.pass(400)
  // No room has been handed over yet; if one still comes, it must be left again.
  void entry.cancel()
  await service.pass(3000)
  expect(opened).toEqual([])
  expect(service.service.visits.isPlaying(phone.uid)).toBe(false)

  // An empty message falls back on the general text.
  phone.line.override = (route) => (route === routeInGuanka ? { errno: 40000, message: '', data: null } : null)
  void entry.enter(1)
  await service.pass(1000)
  expect(entry.getState().error).toBe('进入关卡失败')
})
