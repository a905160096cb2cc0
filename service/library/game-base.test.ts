/*
 * Checks how the library's games reach the tables when the work is cut off, when it is still going
 * on and when the file of games has changed. open() gives each test a local service with counters
 * over its store, and restarted() puts a second GameBase on that same store, which stands for a
 * new start. The first two tests push a growth on with local.pass() and look at it halfway.
 */
import { expect, it, onTestFinished } from 'vitest'
import { errnoBusy, errnoOk } from '@/core/protocol/errno'
import { originLibrary, originOfRoom } from '@/core/protocol/records'
import { startFen, startPosition } from '@/rules/position'
import { LocalService } from '../testing/local-service'
import { addUp, countGames, type Pool } from '../trees/game-trees'
import { GameBase } from './game-base'

function open() {
  // Takes at most 150 games, spread evenly over the file, so they are kept in no more than four
  // handfuls of 40.
  const local = new LocalService({ libraryGames: 150 })
  onTestFinished(() => local.close())
  const { service } = local
  return {
    local,
    service,
    /** The service starts anew. */
    restarted: () => new GameBase(service, { ...service, trees: service.gameTrees }),
    count: (rows: string): number => Number(service.store.row(`select count(*) as n from ${rows}`)?.n),
    played: (pool: Pool): number => countGames(addUp(service.gameTrees.moves({ pool }, startPosition))),
    rated: (): number => service.records.add({
      red_uid: 1001, black_uid: 1008, origin: originOfRoom.QLCP, result: 1, title: '', redname: '', blackname: '', reason: '', fen: startFen, moves: ['h2e2'],
    }),
  }
}
const ofLibrary = `chess where origin = ${originLibrary}`

it('goes on where the service was stopped, and has every game once, whatever was kept meanwhile', async () => {
  const { local, service, restarted, count, played, rated } = open()
  void service.gameBase.grow()
  await expect.poll(async () => {
    await local.pass(10)
    return count(ofLibrary)
  }).toBeGreaterThan(0)
  const kept = count(ofLibrary)
  // begin() has reserved the library's numbers by now, so this record must get an id above them
  // all.
  const own = rated()
  // The new base reads from library_base how far the first one came and does the rest in one go,
  // as its own isGrowing is false.
  restarted().open()
  const games = count(ofLibrary)
  expect([games > kept, count(`${ofLibrary} and id > ${own}`)]).toEqual([true, 0])
  expect(played('masters')).toBe(count('library_game where pool = 1'))
  expect(count(`tree_game where chess in (select id from ${ofLibrary})`)).toBe(3 * games)
})

it('doesn’t say that nothing was played from a position while its games are still to come', async () => {
  const { local, service } = open()
  const line = local.connect(service.accounts.create().uid, () => {})
  line.enter()
  const moves = (type: string) => line.ask('tree.treeHandler.getUserTree', { type, infoUid: 0, role: 'r', fen: startFen })
  // isGrowing is set before grow() first waits, so the questions below meet it at once.
  void service.gameBase.grow()
  expect([(await moves('players')).errno, (await moves('user_s')).data]).toEqual([errnoBusy, []])
  await expect.poll(async () => {
    await local.pass(100)
    return (await moves('players')).errno
  }).toBe(errnoOk)
})

it('takes a new version of the games in place of the old one, and leaves what people have played or kept', () => {
  const { service, restarted, count, played, rated } = open()
  service.gameBase.open()
  rated()
  const before = [played('masters'), played('amateurs'), count('library_game'), count('library_player')]
  const old = Number(service.store.row('select max(chess) as id from library_game')?.id)
  // growth() asks for a row with the size of the file; 1 matches none, so the next open() begins
  // anew under freshly reserved numbers.
  service.store.write('update library_base set size = 1')
  restarted().open()
  expect([played('masters'), played('amateurs'), count('library_game'), count('library_player')]).toEqual(before)
  expect(service.records.get(old)).toBeDefined()
  expect(count(`library_game where chess = ${old}`)).toBe(0)
})
