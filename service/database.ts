import { capabilities } from './capabilities'
import type { Steps } from './core/store'
import type { Service } from './service'

/** All that the database is made of. */
export const steps: Steps = Object.assign({}, ...capabilities.map((capability) => capability.steps), {
  // Earlier versions seeded an empty file only, with all that they had.
  'seeds 1': `
    create table seed (name text primary key);
    insert into seed select substr(name, 1, length(name) - 2) from migration
      where at = (select at from migration where name = 'accounts 1')
      and name in ('accounts 1', 'blacklist 1', 'purse 1', 'orders 1', 'ratings 1')
      and exists (select 1 from account where uid = 1001);
  `,
})

/** Fills an empty database, and brings one that began this way what is new since. */
export function runSeeds(service: Service): void {
  const { settings, store } = service
  const isEmpty = !store.row('select 1 from account limit 1')
  const done = new Set(store.rows('select name from seed').map(({ name }) => name))
  if (settings.seed === 'none' || (!isEmpty && done.size === 0)) return
  for (const [name, run] of capabilities.flatMap(({ seeds = {} }) => Object.entries(seeds))) {
    if (done.has(name)) continue
    try {
      store.transaction(() => {
        run(service)
        store.write('insert into seed (name) values (?)', name)
      })
    } catch (error) {
      // What people have done since must not keep the service from starting.
      if (isEmpty) throw error
      console.error(`[seed ${name}]`, error)
    }
  }
}
