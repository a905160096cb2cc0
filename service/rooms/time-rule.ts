/*
 * Brings time rules into one numeric form, whether they come from the service's own data or from a
 * friend's choice. The two fixed rules are converted once, on loading; readTimeRule checks each
 * number of unknown input through whole and derives the texts from the result.
 */
import { record } from '@/core/json'
import type { TimeRule } from '@/core/protocol/game-rules'
import type { ChosenTimeRule, RoomTimeRule } from '@/core/protocol/room'
import { chessInitData } from '../common/chess-data'
import { whole } from '../wire/input'

/** The service's own rules, as every app shows them before the game. */
export const ratedRule = fromTexts(chessInitData.rule.strength[0]!)
export const computerRule = fromTexts(chessInitData.rule.integral[0]!)

/**
 * The two constants above can call this because function declarations are hoisted.
 */
function fromTexts({ gametime, steptime, readtime, addsecond, firststep: [count, seconds], name, description }: TimeRule): RoomTimeRule {
  return {
    gametime: Number(gametime), steptime: Number(steptime), readtime: Number(readtime), addsecond: Number(addsecond),
    firststep: [Number(count), Number(seconds)], name, description,
  }
}

/** The rule that a friend has chosen. */
export function readTimeRule(value: unknown): RoomTimeRule {
  const { firststep, ...times } = record<ChosenTimeRule>(value)
  // Anything but an array leaves both undefined, so whole gets them with 3 and 30 as `or`.
  const [count, seconds] = Array.isArray(firststep) ? firststep : []
  const readtime = whole(times.readtime, { max: 3600 })
  const addsecond = whole(times.addsecond, { max: 600 })
  // The added seconds alone decide the name; the reading time decides the description.
  const { add, jingdian } = chessInitData.rule.friends
  return {
    gametime: whole(times.gametime, { min: 1, max: 14_400 }),
    steptime: whole(times.steptime, { min: 1, max: 3600 }),
    readtime,
    addsecond,
    firststep: [whole(count, { max: 50, or: 3 }), whole(seconds, { min: 1, max: 3600, or: 30 })],
    name: addsecond > 0 ? add.name : jingdian.name,
    description: readtime > 0 ? '局时用完后读秒' : '局时用完判负',
  }
}
