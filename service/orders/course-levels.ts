import type { CourseLevelOffer } from '@/core/protocol/shop'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import type { Orders } from './orders'
import { aiLevel, plansOf } from './plans'

type CourseLevel = Omit<CourseLevelOffer, 'membervip' | 'spec_list'>

/** The memberships of teachers' courses. */
export class CourseLevels {
  private readonly orders: Orders
  private readonly rows: Table<CourseLevel>

  constructor(core: Core, orders: Orders) {
    this.orders = orders
    this.rows = core.store.table('vip_level')
  }

  /** Puts one on sale; answers its number. */
  add(facts: Omit<CourseLevel, 'id'>): number {
    const id = Math.max(aiLevel, ...this.rows.find().map((row) => row.id)) + 1
    this.rows.put({ id, ...facts })
    return id
  }

  get(id: number): CourseLevel | undefined {
    return this.rows.get({ id })
  }

  /** As somebody sees them, 0 for a visitor. */
  offers(uid: number): CourseLevelOffer[] {
    return this.rows.find({}, { order: 'id' }).map((row) => ({
      ...row, membervip: uid ? this.orders.term(uid, row.id) : null, spec_list: plansOf(row.id),
    }))
  }

  /** The number of the one that came first. */
  get first(): number | undefined {
    return this.rows.find({}, { order: 'id', limit: 1 })[0]?.id
  }

  /** Whether he holds one of them. */
  isHeld(uid: number): boolean {
    return this.rows.find().some(({ id }) => this.orders.term(uid, id) !== null)
  }

  get onSale(): boolean {
    return this.rows.count() > 0
  }
}
