/*
 * Checks who may read a game while its players change their settings. One game is against a person
 * and one against a bot, and `readable` answers for both in that order. Each step builds on the
 * settings that the one before has left.
 */
import { expect, it, onTestFinished } from 'vitest'
import { startFen } from '@/rules/position'
import { FakeEngine } from '../testing/fake-engine'
import { openInside } from '../testing/inside'

it('shows a game to strangers while one of the people who played it likes that', () => {
  const inside = openInside(() => ({}), { engine: () => new FakeEngine() })
  const { accounts, playedGames, records } = inside.service
  onTestFinished(() => inside.close())
  const [player, opponent, stranger] = [accounts.create().uid, accounts.create().uid, accounts.create().uid]
  const bot = accounts.create({ bot: 1 }).uid
  const play = (black_uid: number) => records.add({
    red_uid: player, black_uid, origin: 1, result: 1, title: '', redname: '', blackname: '', fen: startFen, moves: ['h2e2'], reason: '',
  })
  const games = [play(opponent), play(bot)]
  const readable = (uid: number) => games.map((id) => playedGames.find(id, uid) !== null)
  expect(readable(stranger)).toEqual([true, true])
  accounts.changeSetting(player, 'show_chess', 0)
  // The opponent still shows his games, which opens the first one; a bot's consent doesn't count.
  expect(readable(stranger)).toEqual([true, false])
  accounts.changeSetting(opponent, 'show_chess', 0)
  expect([readable(stranger), readable(player), readable(opponent)]).toEqual([[false, false], [true, true], [true, false]])
  // Sharing is kept on the record, so it outweighs both settings, and one player is enough.
  playedGames.share(games[0]!, opponent)
  expect(readable(stranger)).toEqual([true, false])
})
