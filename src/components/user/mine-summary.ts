import { isPlainObject, record, records, type FieldsOf, type PlainObject } from '@/core/json'
import type { PurseCell, SelfSummary } from '@/core/protocol/wallet'
import { dataOf } from '@/network/api/api-reply'
import { api } from '@/wiring'

/** The user's purses and memberships; "-" is an amount that the server doesn't show. */
export interface MineSummary {
  balance: string
  reward: string
  copper: string
  score: string
  courseVip: number
  /** There are memberships of courses to buy. */
  courseVipOnSale: boolean
  aiVip: number
  memberinfo: PlainObject | null
}

/** Rejects without a connection; a refusal gives a summary without amounts. */
export async function fetchMineSummary(): Promise<MineSummary> {
  return readMineSummary(dataOf(await api.callApiAsUser('self', 'init')))
}

export function readMineSummary({ centerList, topTab, memberinfo, vip, vip_sale, qvx_vip }: FieldsOf<SelfSummary>): MineSummary {
  const [balance = '-', reward = '-'] = moneyTexts(records<PurseCell>(records<SelfSummary['centerList'][0]>(centerList)[0]?.content))
  const points = records<SelfSummary['topTab'][2]>(topTab)[2]
  const member = isPlainObject(memberinfo) ? memberinfo : null
  return {
    balance,
    reward,
    copper: amount(record<SelfSummary['memberinfo']>(member).credit3),
    score: amount(points?.num),
    courseVip: Number(vip) || 0,
    courseVipOnSale: Number(vip_sale) === 1,
    aiVip: Number(qvx_vip) || 0,
    memberinfo: member,
  }
}

/** They stand beside each other: all have a fraction, or none. What the server has written out stays as it is. */
function moneyTexts(cells: FieldsOf<PurseCell>[]): string[] {
  const hasFraction = cells.some(({ num, numShow }) => numShow && !Number.isInteger(Number(num)))
  return cells.map(({ num, numShow }) => {
    const text = numShow ? amount(num) : '-'
    return text === '-' ? text : `\u00A5${hasFraction && typeof num === 'number' ? num.toFixed(2) : text}`
  })
}

function amount(value: unknown): string {
  return String(value ?? '') || '-'
}
