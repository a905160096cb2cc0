/*
 * Offers helpers under one web route that let a check look into the running service and steer it:
 * sign in, read codes, set faults, move the clock, push to sockets or hand out gifts. The route
 * takes the helper's name from the path, merges query and JSON body into one record and wraps
 * whatever the helper returns in the usual answer with `errno` 0. Helpers refuse by throwing.
 */
import { isPlainObject, type PlainObject } from '@/core/json'
import { pushNames } from '@/core/protocol/socket-ops'
import { atomically } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, text, uid, whole } from '../wire/input'
import { json, notFound, readJson, type WebRequest } from '../wire/web'
import type { Arrivals } from './arrivals'
import type { Faults } from './faults'

type Helper = (body: PlainObject) => unknown

interface DevOptions {
  service: Service
  faults: Faults
  arrivals: Arrivals
  gifts: NonNullable<Operations['gifts']>
}

const day = 86_400_000

/** "/dev/…": what end-to-end checks need of the service. Fields come in the query or as JSON. */
export function devOperations({ service, faults, arrivals, gifts }: DevOptions): Operations {
  const { accounts, applications, clock, connections, usage, withdrawals } = service

  const helpers: Readonly<Record<string, Helper>> = {
    login(body) {
      const account = accounts.get(uid(body.uid))
      const { originuid, expire_time } = accounts.issueLogin(account)
      return { uid: account.uid, originuid, usertype: account.kind, userexpire: expire_time, uniacid: 23 }
    },
    sms: (body) => ({ code: accounts.mobileCodes.last(needed(body.mobile, 20)) }),
    fail(body) {
      // Without an `op` all faults are taken back, not just one.
      if (!body.op) return faults.clear()
      // The presence of a field counts, not its value: `data: null` makes an answer, while a body
      // with only `op` and `delay` leaves `answer` null.
      const answers = ['errno', 'message', 'data'].some((name) => name in body)
      const answer = { errno: whole(body.errno, { min: -1e9, or: 0 }), message: text(body.message, 200), data: body.data ?? null }
      const delay = whole(body.delay, { max: day, or: 0 })
      return faults.put({
        op: needed(body.op, 100), answer: answers ? answer : null, delay, drop: Boolean(body.drop), times: whole(body.times, { or: 1 }),
      })
    },
    log: (body) => arrivals.of(text(body.op, 100), whole(body.uid, { or: 0 })),
    async clock(body) {
      await clock.advance(whole(body.ms, { max: 400 * day, or: 0 }))
      return { now: clock.now() }
    },
    push(body) {
      const name = pushNames.find((known) => known === body.name)
      if (!name) throw badRequest()
      const open = connections.of(uid(body.uid))
      // One person may have several sockets open; each gets the push, and the answer tells how
      // many there were.
      for (const connection of open) connection.send(name, body.data ?? null)
      return { sockets: open.length }
    },
    drop(body) {
      const open = connections.of(uid(body.uid))
      for (const connection of open) connection.drop()
      return { sockets: open.length }
    },
    /** What the user waits for: his application to teach, and his withdrawals. `accept` 0 refuses them. */
    decide(body) {
      // A missing `accept` counts as 1, so only an explicit 0 refuses.
      const accepts = whole(body.accept, { max: 1, or: 1 }) === 1
      const decided = atomically(service, () => applications.decide(uid(body.uid), accepts))
      return { applications: Number(decided), withdrawals: withdrawals.decide(uid(body.uid), accepts ? 'paid' : 'returned') }
    },
    events: (body) => usage.newest(text(body.uid, 20) || null),
    // `uid` is taken out first, since every field left over is read as the name of a gift with its
    // value.
    give({ uid: to, ...wanted }) {
      const { uid: receiver } = accounts.get(uid(to))
      for (const [name, value] of Object.entries(wanted)) {
        // Own names only: a field called `constructor` would otherwise find a function that every
        // object inherits.
        const give = Object.hasOwn(gifts, name) ? gifts[name] : undefined
        if (!give) throw refuse(`give: ${Object.keys(gifts).join(', ')}`)
        give(receiver, value)
      }
      return null
    },
  }

  return {
    web: {
      async '/dev/'(request) {
        const name = request.path.slice('/dev/'.length)
        const helper = Object.hasOwn(helpers, name) ? helpers[name] : undefined
        // An unknown helper and a caller who may not ask get the same answer, before any body is
        // read.
        if (!helper || !isTrusted(request)) return notFound()
        const body = request.method === 'POST' ? await readJson(request, 1024 * 1024) : {}
        if (!isPlainObject(body)) throw badRequest()
        // A field in the JSON body wins over one of the same name in the query. Query values
        // arrive as text, so helpers pass their fields through the input readers.
        const data = await helper({ ...Object.fromEntries(request.query), ...body })
        return json({ errno: 0, message: '', data: data ?? null })
      },
    },
  }
}

/** These sign in as anybody: only this machine may ask, and no page of another site that happens to be open on it. */
function isTrusted({ fromThisMachine, headers }: WebRequest): boolean {
  // A picture's address brings no origin.
  if (!fromThisMachine || headers['sec-fetch-site'] === 'cross-site') return false
  // `host` carries no scheme, so it is cut from the origin before the two are compared, port
  // included. Requests without an origin pass, as command-line tools send none.
  return headers.origin === undefined || headers.origin.replace(/^https?:\/\//, '') === headers.host
}
