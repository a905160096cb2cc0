import type { FlowRow } from '@/core/protocol/wallet'
import { yuan } from '../purse/money'
import type { Flow } from '../purse/purse'

/** A change of a purse as its owner reads it; money goes out in yuan. */
export function flowRow({ purse, title, remark = '', num, at, chessid }: Flow): FlowRow {
  const isMoney = purse === 'balance' || purse === 'commission'
  return { title, remark, num: isMoney ? yuan(num) : num, addtime: at, ...(chessid && { chessid }) }
}
