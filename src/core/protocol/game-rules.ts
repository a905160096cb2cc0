/** What games are played and rated by. */
import type { RuleName } from './texts'

/** What whoever leaves a running rated game loses of his credit score. */
export const desertionCredit = 3

/** A grade and the least amount that earns it, ascending. */
export interface Grade {
  name: string
  amount: number
}

export interface TimeRule {
  gametime: string
  steptime: string
  readtime: string
  addsecond: string
  firststep: [count: string, seconds: string]
  name: string
  description: string
}

export interface ChessInitData {
  strengthList: Grade[]
  integralList: Grade[]
  engineList: Grade[]
  rule: {
    strength: TimeRule[]
    integral: TimeRule[]
    friends: {
      jingdian: { name: string; gametime: number[]; steptime: number[]; readtime: number[] }
      add: { name: string; gametime: number[]; steptime: number[]; addsecond: number[] }
    }
  }
}

/** Rules as HTML by their kind; "" when there is none. */
export type Descriptions = Partial<Record<RuleName, string>>
