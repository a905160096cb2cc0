import { errnoBusy, errnoRefused } from '@/core/protocol/errno'
import type { LoginProof, LoginRequest, MobileProof } from '@/core/protocol/login'
import { isProvider } from '@/core/protocol/providers'
import { Pace } from '../core/pace'
import { badRequest, refuse } from '../core/refusal'
import { Tally } from '../core/tally'
import type { Proof } from '../providers/provider'
import type { Operations, Service } from '../service'
import { needed, text, uid, whole, type Asked } from '../wire/input'
import { apiOps, raw, say, socketOps, type Call } from '../wire/registry'

const longestId = 200
const hour = 3_600_000
/** Of a guest who is known. */
const mostLogins = 300
/** Of all others at one address: a school or a town may stand behind it. `Accounts` keeps more guests who are still on their way in. */
const newcomers = { every: 1200, atOnce: 900 }
const longestProof = 4000

function mobileOf({ mobile }: { mobile: unknown }): string {
  const number = text(mobile, 20)
  if (!/^\d{6,15}$/.test(number)) throw badRequest('手机号格式不对')
  return number
}

function proofOf(body: Asked<LoginProof>): Proof {
  return {
    ticket: text(body.ticket, longestId),
    code: text(body.code || body.authorizationCode, longestProof),
    accessToken: text(body.accessToken, longestProof),
    openId: text(body.openId, longestId),
    identityToken: text(body.identityToken, longestProof),
  }
}

export function accountOperations({ accounts, clock, invitations, providerLogins, store }: Service): Operations {
  const logins = new Tally(clock, hour)
  const arrivals = new Pace(clock, newcomers)

  /** Whoever makes one account after the other keeps nobody away who has his, and others for no longer than he goes on. */
  function checkPace({ type, uuid, legacy_uuid }: Asked<LoginRequest>, asker = ''): void {
    const guest = type === 'yk' && accounts.guestOf(text(uuid, longestId), text(legacy_uuid, longestId))?.uid
    const isAllowed = guest ? logins.take(`guest ${guest}`, mostLogins) : arrivals.take(`${type === 'yk' ? 'guests' : 'others'} at ${asker}`)
    if (!isAllowed) throw refuse('请求过于频繁，请稍后再试', errnoBusy)
  }

  /** A new account keeps for good whose invitation it came by. */
  async function login({ asker }: Call, body: Asked<LoginRequest>) {
    checkPace(body, asker)
    const inviter = whole(body.parentid, { or: 0 })
    const reply = await proveLogin(body)
    if ('is_new' in reply && reply.is_new) invitations.accept(reply.uid, inviter)
    return reply
  }

  /** A guest proves himself by his device, everybody else through his provider. */
  async function proveLogin(body: Asked<LoginRequest>) {
    const { type } = body
    if (type === 'yk') return store.transaction(() => accounts.loginGuest(needed(body.uuid, longestId), text(body.legacy_uuid, longestId)))
    if (!isProvider(type)) throw badRequest()
    const proven = body.mobile ? { mobile: mobileOf(body), ticket: text(body.mobileTicket, longestId) } : undefined
    const reply = await providerLogins.login(type, proofOf(body), { proven, nickname: text(body.nickName, 100) })
    if (!('conflict' in reply)) return reply
    return say(`该账号已绑定其他手机号，是否解除绑定并绑定 ${proven?.mobile}？`, reply.conflict.uid)
  }

  /** Guests cost nothing: only who has another proof counts apart from those who share his address. */
  function senderOf({ uid, asker = '' }: Call): string {
    return uid && accounts.get(uid).kind !== 'yk' ? `user ${uid}` : asker
  }

  /** Null when the code is right; else what is wrong with it. */
  function checkCode(mobile: string, body: Asked<MobileProof>, asker = '', sender = asker) {
    const proof = { code: needed(body.verify_code, 10), attempt: text(body.attempt, 64) }
    const fault = accounts.mobileCodes.check(mobile, proof, sender, accounts.standingOf(mobile, asker))
    // A thrown refusal would take back that the try was counted.
    return fault ? raw({ errno: errnoRefused, message: fault }) : null
  }

  return {
    socket: socketOps({
      'connector.entryHandler.enter': {
        who: 'any',
        run({ connection }, body) {
          if (!connection) throw badRequest()
          accounts.enter(connection, accounts.needLogin(body.uid, body.originuid))
          return null
        },
      },
      'connector.entryHandler.login': { who: 'any', wait: login },
      /** Tells an app whose enter failed whether it is worth another try. */
      'game.gameHandler.initialize': {
        who: 'any',
        run(_call, body) {
          accounts.needLogin(body.uid, body.originuid)
          return null
        },
      },
    }),
    api: apiOps({
      'login/': { who: 'any', wait: login },
      'login/logout': {
        who: 'any',
        run({ login }) {
          if (login) accounts.endLogin(login)
          return null
        },
      },
      /** Every device may play as a guest, unless it closed its guest account. */
      'login/guestProbe': {
        who: 'any',
        run(_call, { uuid, legacy_uuid }) {
          const earlier = text(legacy_uuid, longestId)
          const closed = accounts.guestOf(needed(uuid, longestId), earlier)?.closed_at
          return { has_guest: closed ? 0 : 1, legacy_uid: accounts.byIdentity('device', earlier)?.uid ?? 0 }
        },
      },
      'login/guestBind': {
        who: 'user',
        wait(call, body) {
          const { channel } = body
          if (!isProvider(channel)) throw badRequest()
          return providerLogins.bindGuest(call.uid, channel, proofOf(body))
        },
      },
      'sendcode/': {
        who: 'any',
        run(call, body) {
          const mobile = mobileOf(body)
          accounts.mobileCodes.send(mobile, senderOf(call), accounts.standingOf(mobile, call.asker ?? ''))
          return null
        },
      },
      'writemsg/verifyMobile': {
        who: 'any',
        run({ asker }, body) {
          const mobile = mobileOf(body)
          const fault = checkCode(mobile, body, asker)
          if (fault) return fault
          const known = accounts.byMobile(mobile)
          // An account begins with a provider's login, which brings the ticket along.
          return known ? accounts.issueLogin(known) : { ticket: accounts.mobileTickets.issue(mobile) }
        },
      },
      'writemsg/modifyMobile': {
        who: 'user',
        run(call, body) {
          const mobile = mobileOf(body)
          const fault = checkCode(mobile, body, call.asker, senderOf(call))
          if (fault) return fault
          accounts.setMobile(call.uid, mobile)
          return null
        },
      },
      'writemsg/changeMobileAndLogin': {
        who: 'any',
        run(_call, body) {
          const mobile = mobileOf(body)
          const wanted = uid(body.uid)
          const proven = accounts.mobileTickets.redeemConflict(text(body.mobileTicket, longestId), mobile, wanted)
          if (!proven) throw refuse('手机号验证已过期，请重新获取验证码')
          accounts.setMobile(wanted, mobile)
          return accounts.issueLogin(accounts.get(wanted))
        },
      },
    }),
    gifts: {
      /** As if he had once signed in there: "weixin", "alipay". */
      identity: (uid, value) => accounts.addIdentity(needed(value, 20), `given to ${uid}`, uid),
      mobile: (uid, value) => accounts.change(uid, { mobile: text(value, 15) || undefined }),
      stage: (uid, value) => accounts.change(uid, { stage: whole(value, { min: 1 }) }),
    },
  }
}
