export type Pair<Player> = readonly [red: Player, black: Player]

/** Everybody plays everybody once, each round all play; colours change from round to round. An even number of players. */
export function roundRobin<Player>(players: readonly Player[]): Pair<Player>[][] {
  const [fixed, ...others] = players
  return others.map((_, round) => {
    const turned = [fixed!, ...others.slice(round), ...others.slice(0, round)]
    return turned.slice(0, turned.length / 2).map((player, table) => {
      const pair: Pair<Player> = [player, turned[turned.length - 1 - table]!]
      return (table === 0 ? round : table) % 2 === 0 ? pair : swapped(pair)
    })
  })
}

/** Each pair meets twice, once with each colour. */
export function doubleRoundRobin<Player>(players: readonly Player[]): Pair<Player>[][] {
  const first = roundRobin(players)
  return [...first, ...first.map((round) => round.map(swapped))]
}

export function swapped<Player>([red, black]: Pair<Player>): Pair<Player> {
  return [black, red]
}
