import type { Pair, PlayerTime, RoomTimeRule } from '@/core/protocol/room'
import type { Chair } from './chair'

/** All in milliseconds. */
export interface GameClock {
  /** The game time of both as the running move began. */
  left: Pair<number>
  /** When the running move began. */
  since: number
  /** When the clocks were stopped for good. */
  stopped?: number
}

/** Whose move it is, and how many each has made. */
export interface Turn {
  mover: Chair
  made: Pair<number>
}

const second = 1000

/** What a move may take is fixed when it begins. */
function moveTime({ firststep: [count, seconds], steptime, readtime }: RoomTimeRule, left: number, made: number): number {
  return second * (made < count ? seconds : left > 0 ? steptime : readtime)
}

function spent({ since, stopped }: GameClock, now: number): number {
  return Math.max(0, (stopped ?? now) - since)
}

/** When the mover's time is up: that of the move, or that of the game where no reading time follows it. */
export function flagTime(rule: RoomTimeRule, { left, since }: GameClock, { mover, made }: Turn): number {
  const step = moveTime(rule, left[mover], made[mover])
  return since + (rule.readtime > 0 ? step : Math.min(step, left[mover]))
}

/** The clocks after the mover's move. */
export function pressClock(rule: RoomTimeRule, clock: GameClock, mover: Chair, now: number): GameClock {
  const left = gameTimes(clock, mover, now)
  left[mover] += second * rule.addsecond
  return { left, since: now }
}

/** The running move begins anew; what it has taken of the game time is gone. */
export function restartMove(clock: GameClock, mover: Chair, now: number): GameClock {
  return { left: gameTimes(clock, mover, now), since: now }
}

function gameTimes(clock: GameClock, mover: Chair, now: number): Pair<number> {
  const left: Pair<number> = [...clock.left]
  left[mover] = Math.max(0, left[mover] - spent(clock, now))
  return left
}

/** For the side to move what is left now, for the other one the full time of its next move. */
export function playerTimes(rule: RoomTimeRule, clock: GameClock, { mover, made }: Turn, now: number): Pair<PlayerTime> {
  const left = gameTimes(clock, mover, now)
  const timeOf = (chair: Chair): PlayerTime => {
    const step = moveTime(rule, clock.left[chair], made[chair])
    const taken = chair === mover ? spent(clock, now) : 0
    return { gametime: left[chair] / second, steptime: Math.max(0, step - taken) / second, steptimeTotal: step / second, at: Math.max(now, clock.since) }
  }
  return [timeOf(0), timeOf(1)]
}
