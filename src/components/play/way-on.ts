import type { Rematch } from '@/services/play/result/game-result'

/** What follows a position, where anything does. */
export type Follower = 'game' | 'level'

/** The button that leads on from a finished game. */
interface WayOn {
  text: string
  /** Shows the text. */
  picture: string
}

const rematches: Readonly<Record<Rematch, WayOn>> = {
  again: { picture: 'another', text: '再来一局' },
  continue: { picture: 'ai', text: '继续挑战' },
  close: { picture: 'close', text: '关闭' },
  retry: { picture: 'retry', text: '重试' },
}
const followers: Readonly<Record<Follower, WayOn>> = { game: { picture: 'next', text: '下一局' }, level: { picture: 'nextlevel', text: '下一关' } }

/** What follows comes before playing again. */
export function wayOn(rematch: Rematch = 'again', next?: Follower): WayOn {
  return next ? followers[next] : rematches[rematch]
}
