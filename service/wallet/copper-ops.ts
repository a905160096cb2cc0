/*
 * Serves the copper coins: the balance, daily tasks, the exchange for game coins and the log, plus
 * the ad platform's callback and a gift. The task list joins the video task of `adRewards` with
 * the rated-game tasks of `copperTasks`. Rated-game tasks are claimed by the user, while videos
 * are paid when the platform reports them.
 */
import { atomically } from '../core/core'
import { dayStart, seconds } from '../core/clock'
import type { Operations, Service } from '../service'
import { needed, page, whole } from '../wire/input'
import { apiOps, say } from '../wire/registry'
import { json } from '../wire/web'
import { flowRow } from './flow-row'

export function copperOperations(service: Service): Operations {
  const { adRewards, attempts, clock, copper, copperTasks, purse } = service
  return {
    api: apiOps({
      'copper/init': { who: 'user', run: ({ uid }) => copper.info(uid) },
      'copper/taskList': {
        who: 'user',
        run({ uid }) {
          // Where there are no videos the task is null; the empty list in its place vanishes in
          // `flat`.
          const tasks = [adRewards.task(uid) ?? [], copperTasks.list(uid)].flat()
          // What is waiting to be taken comes first.
          return { tasks: [...tasks].sort((a, b) => Number(b.status === 1) - Number(a.status === 1)) }
        },
      },
      'copper/taskClaim': {
        who: 'user',
        run: ({ uid }, body) => say(`已领取 ${copperTasks.claim(uid, needed(body.key, 20))} 文`, null),
      },
      'copper/exchange': {
        who: 'user',
        run({ uid }, body) {
          // Read outside the attempt, so an unreadable tier fails before the attempt is touched.
          const tier = whole(body.tier)
          // Repeating a request with the same `attempt` answers the same and exchanges nothing
          // again.
          return say(attempts.once(uid, body.attempt, () => `兑换成功，到账 ${copper.exchange(uid, tier)} 棋币`), null)
        },
      },
      'copper/flowList': {
        who: 'user',
        run: ({ uid }, body) => purse.changes(uid, 'copper', page(body, 20)).map((flow) => ({ ...flowRow(flow), remark: flow.title })),
      },
    }),
    web: {
      '/ad/callback'({ query }) {
        // All four fields are required, so an incomplete report fails before anything is credited.
        const field = (name: string): string => needed(query.get(name), 100)
        const report = { userId: field('userId'), extra: field('extra'), transId: field('trans_id'), sign: field('sign') }
        // The row that marks a reward as given and the coins must be stored together. With the row
        // alone, a repeated report would be taken for paid and the coins would be lost.
        atomically(service, () => adRewards.credit(report))
        return json({ errno: 0, message: '', data: null })
      },
    },
    gifts: {
      /** Those of yesterday: they leave today's limit alone. */
      copper: (uid, value) => purse.add(uid, 'copper', whole(value), '活动奖励', { at: dayStart(seconds(clock)) - 1 }),
    },
  }
}
