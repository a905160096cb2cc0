import { voteTypes, type AskType, type Pair } from '@/core/protocol/room'
import { refuse } from '../core/refusal'
import type { Chair } from './chair'
import { turnOf, type Game } from './game'

const names: Readonly<Record<AskType, string>> = { [voteTypes.takeBack]: '悔棋', [voteTypes.draw]: '求和' }

/** The game with this player's request; the same game when he has made it already. Refuses what he may not ask for now. */
export function withAsk(game: Game, by: Chair, type: AskType, at: number): Game {
  const { asked, asksLeft } = game
  if (asked?.by === by && asked.type === type) return game
  if (asked) throw refuse(asked.by === by ? '请等待对方答复' : '请先答复对方的请求')
  if (type === voteTypes.takeBack && turnOf(game).made[by] === 0) throw refuse('您还没有走棋')
  const left: Pair<number> = [...asksLeft[type]]
  if (left[by] <= 0) throw refuse(`${names[type]}次数已用完`)
  left[by] -= 1
  return { ...game, asked: { type, by, at }, asksLeft: { ...asksLeft, [type]: left } }
}
