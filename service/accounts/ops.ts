import { errnoNotBuilt, errnoRefused } from '@/core/protocol/errno'
import type { LoginReply } from '@/core/protocol/rows'
import { badRequest, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, text, uid, whole, type Body } from '../wire/input'
import { apiOps, raw, socketOps } from '../wire/registry'
import { highestSetting, isSettingName } from './account'

const longestId = 200
/** A school or a town may stand behind one address. */
const mostLogins = 3000

function mobileOf({ mobile }: Body): string {
  const number = text(mobile, 20)
  if (!/^\d{6,15}$/.test(number)) throw badRequest('手机号格式不对')
  return number
}

export function accountOperations({ accounts, members }: Service): Operations {
  function login(body: Body): LoginReply {
    if (body.type !== 'yk') throw refuse('该功能暂未开放', errnoNotBuilt)
    return accounts.loginGuest(needed(body.uuid, longestId), text(body.legacy_uuid, longestId))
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
      'connector.entryHandler.login': { who: 'any', mostAnHour: mostLogins, run: (_call, body) => login(body) },
      /** Tells an app whose enter failed whether it is worth another try. */
      'game.gameHandler.initialize': {
        who: 'any',
        run(_call, body) {
          accounts.needLogin(body.uid, body.originuid)
          return null
        },
      },
      'ws.wsHandler.getCommonData': {
        who: 'user',
        run({ uid }) {
          const account = accounts.get(uid)
          return {
            self_setting: accounts.settings(account),
            member_info: { ...members.row(uid, uid), mobile: account.mobile ?? '', aiguanka: account.stage },
          }
        },
      },
      'ws.wsHandler.updateSetting': {
        who: 'user',
        run({ uid }, { type, value }) {
          if (!isSettingName(type)) throw badRequest()
          accounts.changeSetting(uid, type, whole(value, { max: highestSetting(type) }))
          return null
        },
      },
    }),
    api: apiOps({
      'login/': { who: 'any', mostAnHour: mostLogins, run: (_call, body) => login(body) },
      'login/logout': {
        who: 'any',
        run(call, body) {
          const ending = call.login ?? accounts.checkLogin(body.uid, body.originuid)
          if (ending) accounts.endLogin(ending)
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
      'sendcode/': {
        who: 'any',
        mostAnHour: 100,
        run({ asker = '' }, body) {
          accounts.mobileCodes.send(mobileOf(body), asker)
          return null
        },
      },
      'writemsg/verifyMobile': {
        who: 'any',
        run({ asker = '' }, body) {
          const mobile = mobileOf(body)
          const fault = accounts.mobileCodes.check(mobile, needed(body.verify_code, 10), asker)
          // A thrown refusal would take back that the try was counted.
          return fault ? raw({ errno: errnoRefused, message: fault }) : accounts.loginMobile(mobile)
        },
      },
      'writemsg/changeMobileAndLogin': {
        who: 'any',
        run(_call, body) {
          const mobile = mobileOf(body)
          const wanted = uid(body.uid)
          const proven = accounts.mobileTickets.redeemConflict(text(body.mobileTicket, longestId), mobile, wanted)
          if (!proven) throw refuse('手机号验证已过期，请重新获取验证码')
          return accounts.moveMobile(wanted, mobile)
        },
      },
    }),
    gifts: {
      mobile: (uid, value) => accounts.change(uid, { mobile: text(value, 15) || undefined }),
      stage: (uid, value) => accounts.change(uid, { stage: whole(value, { min: 1 }) }),
    },
  }
}
