import type { Service } from '../service'

export function seedOrders({ orders }: Service): void {
  orders.giveAiMembership(1001, 0)
  orders.giveAiMembership(1003, 3)
}
