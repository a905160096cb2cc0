/*
 * Asks the library's routes as a client does and holds the answers against each other instead of
 * against fixed numbers: the games of a player against his totals, his opponents against the games
 * with them, the groups and rounds of an event against its counts. open() returns a function that
 * sends a question, expects errno 0 and hands back the data. The test of a refusal needs the bare
 * answer, so it sets up its own connection.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { EventNode, LibraryGame, LibraryPlayer, Opponent } from '@/core/protocol/library'
import { LocalService } from '../testing/local-service'

function open() {
  const service = new LocalService()
  onTestFinished(() => service.close())
  const line = service.connect(1001, () => {})
  line.enter()
  return async <Row>(route: string, body: object) => {
    const { errno, data } = await line.ask(`ws.wsHandler.${route}`, body)
    expect(errno).toBe(0)
    return data as Row
  }
}

it('finds a player’s games by colour, years and opponent, and counts his results as the games tell them', async () => {
  const ask = open()
  const [{ id: playerid, playername, chesssum }] = (await ask<[LibraryPlayer]>('getPlayers', { page: 1, cat: '冠军' }))
  const all: LibraryGame[] = []
  // Goes on page by page until the promised number has come; the next line shows that the last
  // page brought none too many.
  for (let page = 1; all.length < chesssum; page++) all.push(...await ask<LibraryGame[]>('searchChess', { page, psize: 20, playerid }))
  expect(all).toHaveLength(chesssum)

  const [beginTime, overTime] = [Date.parse('2022-01-01') / 1000, Date.parse('2023-01-01') / 1000]
  const found = await ask<LibraryGame[]>('searchChess', { page: 1, psize: 100, redName: playername, beginTime, overTime })
  expect(found.length).toBeGreaterThan(0)
  // Also compares the order, as both lists come newest first.
  expect(found).toEqual(all.filter((game) => game.playerid === playerid && game.addtime >= beginTime && game.addtime <= overTime))

  const opponents = await ask<Opponent[]>('getPlayerVs', { playerid, sort: 'net', psize: 100 })
  // Each game has one opponent, so the totals add up to the player's games, provided that all
  // opponents fit into the 100 asked for.
  expect(opponents.reduce((sum, { total }) => sum + total, 0)).toBe(chesssum)
  const [best] = opponents
  const mutual = await ask<LibraryGame[]>('searchChess', { page: 1, psize: 100, playerid, vsPlayerid: best?.oppid })
  // playerid of a game is the one with red, and result is 1 when red won, 2 when black won and 3
  // for a draw.
  const won = mutual.filter(({ playerid: red, result }) => result === (red === playerid ? 1 : 2)).length
  const drawn = mutual.filter(({ result }) => result === 3).length
  expect(best).toMatchObject({ total: mutual.length, win: won, draw: drawn, net: won - (mutual.length - won - drawn) })
  expect(await ask('getPlayerVs', { playerid, vsPlayerid: best?.oppid, psize: 1 })).toEqual([best])
})

it('has its games also when the first who asked was refused', async () => {
  const service = new LocalService()
  onTestFinished(() => service.close())
  const line = service.connect(1001, () => {})
  line.enter()
  // The refusal also takes back the games that this request brought into the tables, so the next
  // one has to fill them again.
  expect((await line.ask('ws.wsHandler.getPlayer', { id: 9999 })).message).toBe('棋手不存在')
  expect((await line.ask('ws.wsHandler.getPlayer', { id: 1 })).errno).toBe(0)
})

it('leads from the folders of events to the games of a round', async () => {
  const ask = open()
  const events = (body: object) => ask<EventNode[]>('getEventList', { page: 1, psize: 50, ...body })
  const folder = (await events({ op: 'getList', pid: 0 })).find(({ haschild }) => haschild > 0)
  const event = (await events({ op: 'getList', pid: folder?.id })).find(({ group }) => group > 0)
  const [group] = await events({ op: 'getGroup', pid: event?.id })
  const rounds = await events({ op: 'getRound', pid: event?.id, group: group?.name })
  expect(rounds).toHaveLength(group?.round ?? 0)
  // Without a psize the page holds 20 games, so the round must not have more.
  const games = await ask<LibraryGame[]>('searchChess', { eventid: event?.id, group: group?.name, round: rounds[0]?.name })
  expect(games).toHaveLength(rounds[0]?.chesssum ?? 0)
  expect(games.every(({ eventName }) => eventName === event?.name)).toBe(true)
})
