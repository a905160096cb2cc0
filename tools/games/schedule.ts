/*
 * Works out on import who plays whom, when and in which event, as one flat list. The place of a
 * game in `fixtures` is the number under which it is looked up once played, so a fixture put in
 * between would shift all later games onto other pairs. Events go from `series` through `held` to
 * `eventGames`; bots, amateurs and the demo go straight into `playedFrom`. `Random` gets the id of
 * the event, so a changed id can change who takes part.
 */
import type { BaseEvent, BaseGame } from '../../service/library/base-files'
import { Random } from '../puzzles/random'
import { amateurs, bots, masters, type Person, type Player } from './people'
import { doubleRoundRobin, roundRobin, swapped, type Pair } from './round-robin'

/** A game that is to be played. */
export interface Fixture {
  /**
   * In 'computer' both sides are bots, and `writeBase` reckons their strength apart from that of
   * people.
   */
  pool: BaseGame['pool']
  pair: Pair<Person>
  /** Unix seconds. */
  at: number
  /**
   * An id from `events`; games outside an event have none.
   */
  event?: number
  /**
   * Left out when the event has a single group.
   */
  group?: string
  round?: string
  /** Stands among the first games of a demo, not in the library. */
  isDemo?: true
}

/**
 * The outer list holds the rounds in order, the inner one the games of a round, which all start at
 * the same time.
 */
type Rounds = readonly Pair<Person>[][]

/** An event that comes again each year. */
interface Series {
  name: string
  /**
   * The id of the parent among `folders`, 1 or 2; 0 puts the event outside both.
   */
  folder: number
  /** Month and day. */
  first: string
  daysApart: number
  /** By the names of their groups, '' while there is only one. */
  groups(random: Random): Readonly<Record<string, Rounds>>
}

const day = 24 * 3600
/**
 * Their ids are 1 and 2, and those of the events count on from there: one more folder would move
 * the id of every event.
 */
const folders = ['全国赛事', '邀请赛']

const ofClass = (...cats: string[]): Player[] => masters.filter(({ cat }) => cats.includes(cat))
/**
 * Stays in the order of `masters`; `open` and `challenges` take theirs from the front.
 */
const best = ofClass('冠军', '特大')
const nationals = ofClass('大师')
const women = ofClass('女子')
const clubPlayers = ofClass('业余')
const guests = ofClass('海外', '其他')

/** So many of them, others each year. */
function some(players: readonly Player[], count: number, random: Random): Player[] {
  // A list shorter than `count` comes back whole. The round robins still need an even number in
  // total.
  return random.shuffle(players).slice(0, count)
}

/** The best take on everybody, one after the other. */
function challenges(random: Random): Rounds {
  const lower = [...nationals, ...women, ...clubPlayers, ...guests]
  // One round for each champion. Opponents are drawn anew each time, so somebody may meet several
  // champions. The champion has red at index 0, 2, 4 and black at 1, 3, 5.
  return best.slice(0, 5).map((champion) =>
    some(lower, 40, random).map((player, index): Pair<Player> => (index % 2 === 0 ? [champion, player] : swapped([champion, player]))))
}

const series: Readonly<Record<string, Series>> = {
  open: {
    name: '云岭杯全国公开赛', folder: 1, first: '10-08', daysApart: 1,
    // The draws share one `random`, so their order has a say in who is chosen. With enough players
    // in each class the first group has 12 + 14 + 4 = 30, which makes 29 rounds of 15 games.
    groups: (random) => ({
      男子组: roundRobin([...best.slice(0, 12), ...some(nationals, 14, random), ...some([...clubPlayers, ...guests], 4, random)]),
      女子组: roundRobin(women),
    }),
  },
  league: { name: '松涛杯大师联赛', folder: 1, first: '04-09', daysApart: 5, groups: (random) => ({ '': doubleRoundRobin([...some(best, 10, random), ...some(nationals, 10, random)]) }) },
  elite: { name: '沧浪杯精英赛', folder: 1, first: '03-04', daysApart: 7, groups: (random) => ({ '': doubleRoundRobin(some(best, 12, random)) }) },
  invitation: {
    name: '南屿杯国际邀请赛', folder: 2, first: '07-12', daysApart: 1,
    groups: (random) => ({ '': roundRobin([...some(guests, 10, random), ...some(nationals, 4, random), ...some(women, 2, random)]) }),
  },
  challenge: { name: '名手擂台赛', folder: 2, first: '01-06', daysApart: 9, groups: (random) => ({ '': challenges(random) }) },
  city: { name: '城市业余棋王赛', folder: 0, first: '05-01', daysApart: 1, groups: (random) => ({ '': doubleRoundRobin([...some(clubPlayers, 10, random), ...some(guests, 2, random)]) }) },
}

/** The ids follow this order: new ones come last. */
const held: readonly [year: number, series: keyof typeof series][] = [
  [2020, 'open'], [2022, 'league'], [2023, 'elite'], [2021, 'invitation'], [2024, 'challenge'], [2019, 'city'],
  [2024, 'open'], [2024, 'league'], [2024, 'elite'], [2024, 'invitation'], [2024, 'city'],
  [2023, 'open'], [2023, 'league'], [2023, 'invitation'], [2023, 'city'],
  [2022, 'open'], [2022, 'elite'], [2022, 'invitation'], [2022, 'challenge'], [2022, 'city'],
  [2021, 'open'], [2021, 'league'], [2021, 'elite'], [2021, 'city'],
  [2020, 'league'], [2020, 'elite'], [2020, 'invitation'], [2020, 'challenge'], [2020, 'city'],
  [2019, 'open'], [2019, 'league'], [2019, 'elite'], [2019, 'invitation'],
  [2018, 'open'], [2018, 'league'], [2018, 'elite'], [2018, 'invitation'], [2018, 'challenge'], [2018, 'city'],
]

/**
 * Folders have the year 0, by which `writeBase` keeps them even without games. The first event
 * held gets the id 2 + 0 + 1 = 3.
 */
export const events: readonly BaseEvent[] = [
  ...folders.map((name, index) => ({ id: index + 1, name, year: 0, parent: 0 })),
  ...held.map(([year, key], index) => ({ id: folders.length + index + 1, name: `${year}年${series[key].name}`, year, parent: series[key].folder })),
]

/** From two in the afternoon of the first day on. */
function playedFrom(first: string, daysApart: number, rounds: Rounds, facts: Omit<Fixture, 'pair' | 'at'>): Fixture[] {
  // `Date.parse` gives milliseconds, `at` wants seconds. The fixed offset keeps the result the
  // same on a machine in another time zone.
  const start = Date.parse(`${first}T14:00:00+08:00`) / 1000
  return rounds.flatMap((pairs, index) => pairs.map((pair) => ({ ...facts, pair, at: start + index * daysApart * day })))
}

/**
 * `index` is the place in the whole of `held`, since the id must match the one in `events`:
 * whoever passes a slice adds where it starts, as `fixtures` does with 11.
 */
function eventGames([year, key]: (typeof held)[number], index: number): Fixture[] {
  const { first, daysApart, groups } = series[key]
  const event = folders.length + index + 1
  // Each round goes to `playedFrom` alone, because its label differs, and is moved to its day
  // afterwards: the third round of `league` has `number` 2 and falls 2 * 5 = 10 days after 9
  // April. All groups start on the same day.
  return Object.entries(groups(new Random(event))).flatMap(([group, rounds]) => rounds.flatMap((pairs, number) =>
    playedFrom(`${year}-${first}`, 0, [pairs], { pool: 'masters', event, ...(group && { group }), round: `第${number + 1}轮` })
      .map((fixture) => ({ ...fixture, at: fixture.at + number * daysApart * day }))))
}

/**
 * `fixtures` cuts these at 60: four days apart, round 60 falls on 23 October 2023, before the rest
 * starts on 1 November.
 */
const botRounds = Array.from({ length: 16 }, () => doubleRoundRobin(bots)).flat()
const amateurRounds = roundRobin(amateurs).slice(0, 30)

/** Two people who meet again and again. */
const demoRounds = Array.from({ length: 6 }, () => doubleRoundRobin(amateurs.slice(4, 6))).flat()

/** What comes first is played first: a part of the games is a small base already. */
export const fixtures: readonly Fixture[] = [
  ...playedFrom('2024-01-01', 1, demoRounds, { pool: 'amateurs', isDemo: true }),
  ...held.slice(0, 11).flatMap(eventGames),
  ...playedFrom('2023-03-01', 4, botRounds.slice(0, 60), { pool: 'computer' }),
  ...playedFrom('2022-06-01', 20, amateurRounds.slice(0, 12), { pool: 'amateurs' }),
  ...held.slice(11).flatMap((event, index) => eventGames(event, 11 + index)),
  ...playedFrom('2023-11-01', 4, botRounds.slice(60), { pool: 'computer' }),
  ...playedFrom('2023-03-01', 20, amateurRounds.slice(12), { pool: 'amateurs' }),
]
