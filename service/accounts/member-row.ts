import type { Member } from '@/core/protocol/rows'
import { engineGrades, gradeOf, integralGrades, strengthGrades } from '../platform/grades'
import type { Account } from './account'

/** What the person has won and what it counts; the rows of people show it beside the account. */
export interface Standing {
  strength: number
  strengthnum: number
  winrate: number
  integral: number
  integralnum: number
  wininterate: number
  engine: number
}

export const newcomer: Readonly<Standing> = {
  strength: 1000, strengthnum: 0, winrate: 0, integral: 0, integralnum: 0, wininterate: 0, engine: -1,
}

export interface Presence {
  online: boolean
  vip: boolean
  qvxVip: boolean
}

/** The one row of a person, for every operation that shows people. */
export function memberRow(account: Account, standing: Standing, { online, vip, qvxVip }: Presence): Member {
  const { uid, nickname, avatar, gender, province, city, credit, bot } = account
  return {
    uid, nickname, avatar, gender, nationality: 'CN', resideprovince: province, residecity: city, realname: 0,
    ...standing,
    strengthname: gradeOf(strengthGrades, standing.strength),
    integralname: gradeOf(integralGrades, standing.integral),
    ...(standing.engine > 0 && { engineName: gradeOf(engineGrades, standing.engine) }),
    totalnum: standing.strengthnum + standing.integralnum,
    creditscore: credit,
    isVip: vip ? 1 : 0,
    isQvxVip: qvxVip ? 1 : 0,
    isLogin: online || bot ? 1 : 0,
  }
}
