import { isPlainObject, record, type PlainObject } from '@/core/json'
import { api } from '@/wiring'

/** The user's purses and memberships; "-" is an amount that the server doesn't show. */
export interface MineSummary {
  balance: string
  reward: string
  copper: string
  score: string
  courseVip: number
  aiVip: number
  memberinfo: PlainObject | null
}

/** Rejects without a connection; a refusal gives a summary without amounts. */
export async function fetchMineSummary(): Promise<MineSummary> {
  return readMineSummary(await api.callApiAsUser('do=self&op=init'))
}

export function readMineSummary(reply: unknown): MineSummary {
  const { errno, data: sent } = record(reply)
  const data = errno === 0 ? record(sent) : {}
  const purses = list(record(list(data.centerList)[0]).content)
  const member = isPlainObject(data.memberinfo) ? data.memberinfo : null
  return {
    balance: moneyText(purses[0]),
    reward: moneyText(purses[1]),
    copper: amount(member?.credit3),
    score: amount(record(list(data.topTab)[2]).num),
    courseVip: Number(data.vip) || 0,
    aiVip: Number(data.qvx_vip) || 0,
    memberinfo: member,
  }
}

function moneyText(cell: unknown): string {
  const { num, numShow } = record(cell)
  const text = amount(num)
  return numShow && text !== '-' ? `\u00A5${text}` : '-'
}

function amount(value: unknown): string {
  return String(value ?? '') || '-'
}

function list(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}
