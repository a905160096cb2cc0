import { errnoNotBuilt } from '@/core/protocol/errno'
import type { LoginReply } from '@/core/protocol/rows'
import { badRequest, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, text, whole, type Body } from '../wire/input'
import { apiOps, socketOps } from '../wire/registry'
import { highestSetting, isSettingName } from './account'
import { memberRow, newcomer } from './member-row'

const longestId = 200

export function accountOperations({ accounts }: Service): Operations {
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
      'connector.entryHandler.login': { who: 'any', run: (_call, body) => login(body) },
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
          const member = memberRow(account, newcomer, { online: true, vip: false, qvxVip: false })
          return {
            self_setting: accounts.settings(account),
            member_info: { ...member, login: account.kind, mobile: account.mobile ?? '', aiguanka: account.stage },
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
      'login/': { who: 'any', run: (_call, body) => login(body) },
      'login/logout': {
        who: 'any',
        run(call, body) {
          const ending = call.login ?? accounts.checkLogin(body.uid, body.originuid)
          if (ending) accounts.endLogin(ending)
          return null
        },
      },
    }),
    gifts: {
      mobile: (uid, value) => accounts.change(uid, { mobile: text(value, 15) || undefined }),
      stage: (uid, value) => accounts.change(uid, { stage: whole(value, { min: 1 }) }),
    },
  }
}
