import type { Service } from '../service'
import { aiLevel } from './plans'

export function seedOrders({ orders }: Service): void {
  orders.extend(1001, aiLevel, -1)
  orders.extend(1003, aiLevel, 3)
}

/** The person who has everything can buy at once. */
export function seedBalance({ purse }: Service): void {
  purse.add(1001, 'balance', 5000, '余额充值')
}
