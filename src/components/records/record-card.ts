interface Similarities {
  round: number
  /** How much of each side's play was an engine's, in percent. */
  redAi?: unknown
  blackAi?: unknown
}

function percent(rate: unknown): string {
  const number = Number(rate ?? Number.NaN)
  return number >= 0 && Number.isFinite(number) ? `${Math.round(number)}%` : ''
}

/** What the card of a shared game says below its title. */
export function recordCardDesc({ round, redAi, blackAi }: Similarities): string {
  const [red, black] = [percent(redAi), percent(blackAi)]
  const rates = red || black ? `${red || '-'} VS ${black || '-'}` : '暂无'
  return `${round > 0 ? `${round}回合，` : ''}AI吻合度：${rates}`
}
