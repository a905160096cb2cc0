import type { BaseEvent, BaseGame } from '../../service/library/base-files'
import { Random } from '../puzzles/random'
import { amateurs, bots, masters, type Master, type Person } from './people'
import { doubleRoundRobin, roundRobin, swapped, type Pair } from './round-robin'

/** A game that is to be played. */
export interface Fixture {
  pool: BaseGame['pool']
  pair: Pair<Person>
  /** Unix seconds. */
  at: number
  event?: number
  group?: string
  round?: string
  /** Stands among the first games of a demo, not in the library. */
  isDemo?: true
}

export const events: readonly BaseEvent[] = [
  { id: 1, name: '全国赛事', year: 0, parent: 0 },
  { id: 2, name: '邀请赛', year: 0, parent: 0 },
  { id: 3, name: '2020年云岭杯全国公开赛', year: 2020, parent: 1 },
  { id: 4, name: '2022年松涛杯大师联赛', year: 2022, parent: 1 },
  { id: 5, name: '2023年沧浪杯精英赛', year: 2023, parent: 1 },
  { id: 6, name: '2021年南屿杯国际邀请赛', year: 2021, parent: 2 },
  { id: 7, name: '2024年名手擂台赛', year: 2024, parent: 2 },
  { id: 8, name: '2019年城市业余棋王赛', year: 2019, parent: 0 },
]

const ofClass = (...cats: string[]): Master[] => masters.filter(({ cat }) => cats.includes(cat))
const champions = ofClass('冠军')
const grandmasters = ofClass('特大')
const nationals = ofClass('大师')
const women = ofClass('女子')
const clubPlayers = ofClass('业余')
const foreigners = ofClass('海外')
const others = ofClass('其他')

const day = 24 * 3600

/** From two in the afternoon of the first day on. */
function playedFrom(first: string, daysApart: number, rounds: readonly Pair<Person>[][], facts: Omit<Fixture, 'pair' | 'at'>): Fixture[] {
  const start = Date.parse(`${first}T14:00:00+08:00`) / 1000
  return rounds.flatMap((pairs, index) => pairs.map((pair) => ({ ...facts, pair, at: start + index * daysApart * day })))
}

/** An event with rounds of its own. */
function tournament(event: number, first: string, daysApart: number, rounds: readonly Pair<Person>[][], group?: string): Fixture[] {
  return rounds.flatMap((pairs, index) =>
    playedFrom(first, daysApart, [pairs], { pool: 'masters', event, ...(group && { group }), round: `第${index + 1}轮` })
      .map((fixture) => ({ ...fixture, at: fixture.at + index * daysApart * day })))
}

/** Two champions take on everybody, until one has played 100 games in all and the other 99; the rest meet each other. */
function challenges(): Pair<Master>[] {
  const random = new Random(7)
  const [first, second, ...rest] = masters as [Master, Master, ...Master[]]
  const against = (champion: Master, games: number): Pair<Master>[] =>
    Array.from({ length: games }, (_, index) => [champion, rest[index % rest.length]!] as const)
  const between: Pair<Master>[] = Array.from({ length: 4 }, () => [first, second] as const)
  const lower = [...nationals, ...women, ...clubPlayers, ...foreigners, ...others]
  const among = Array.from({ length: 10 }, () => random.shuffle(lower)).flatMap((order) =>
    order.slice(0, order.length / 2).map((player, index): Pair<Master> => [player, order[order.length - 1 - index]!]))
  const pairs = [...between, ...against(first, 40), ...against(second, 39), ...among.slice(0, 129)]
  return random.shuffle(pairs.map((pair, index) => (index % 2 === 0 ? pair : swapped(pair))))
}

/** Four games a day. */
function inFours<Item>(items: readonly Item[]): Item[][] {
  return Array.from({ length: Math.ceil(items.length / 4) }, (_, index) => items.slice(4 * index, 4 * index + 4))
}

const botRounds = doubleRoundRobin(bots)

/** Two people who meet again and again. */
const demoRounds = Array.from({ length: 6 }, () => doubleRoundRobin(amateurs.slice(4, 6))).flat()

/** 840 games of masters, 240 of amateurs, 120 of the computer's levels. */
export const fixtures: readonly Fixture[] = [
  ...tournament(8, '2019-05-01', 1, doubleRoundRobin([...clubPlayers, ...others, ...foreigners.slice(0, 2)])),
  ...tournament(3, '2020-10-08', 1, roundRobin([...champions, ...grandmasters, ...nationals.slice(0, 4)]), '男子组'),
  ...tournament(3, '2020-10-08', 1, doubleRoundRobin(women), '女子组'),
  ...tournament(6, '2021-07-12', 1, roundRobin([...foreigners, ...others, ...nationals.slice(4, 6), ...women.slice(0, 2)])),
  ...tournament(4, '2022-04-09', 7, roundRobin([...champions, ...grandmasters, ...nationals.slice(0, 8)])),
  ...tournament(5, '2023-03-04', 7, doubleRoundRobin([...champions, ...grandmasters])),
  ...playedFrom('2024-01-06', 3, inFours(challenges()), { pool: 'masters', event: 7 }),
  ...playedFrom('2023-06-01', 20, roundRobin(amateurs).slice(0, 20), { pool: 'amateurs' }),
  ...playedFrom('2024-03-01', 4, [...botRounds, ...botRounds, ...botRounds, ...botRounds], { pool: 'computer' }),
  ...playedFrom('2024-01-01', 1, demoRounds, { pool: 'amateurs', isDemo: true }),
]
