/*
 * Answers what signed-in users ask about their own account, over the socket and the api. Each
 * handler takes the uid from the caller's context, not from the body, and checks the body before
 * it writes, so refused input leaves the account as it was.
 */
import { regions } from '@/core/protocol/regions'
import { readPicture } from '../common/picture'
import { badRequest, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { text, whole } from '../wire/input'
import { apiOps, socketOps } from '../wire/registry'
import { highestSetting, isSettingName } from './account'
import { isIdCard, maskedIdCard } from './id-card'
import { readNickname } from './nickname'

/** What people set about themselves. */
export function profileOperations({ accounts, members, uploads }: Service): Operations {
  return {
    socket: socketOps({
      'ws.wsHandler.getCommonData': {
        who: 'user',
        // Both own fields stand after the spread and win over the same names in the row; an
        // account without a mobile gives ''.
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
        // The type picks the check: gender takes 1 or 2, so 3 is refused, and a type that fits no
        // branch is a bad request.
        run({ uid }, { type, value }) {
          if (type === 'nickname') accounts.change(uid, { nickname: readNickname(value) })
          else if (type === 'gender') accounts.change(uid, { gender: whole(value, { min: 1, max: 2 }) === 1 ? 1 : 2 })
          else if (isSettingName(type)) accounts.changeSetting(uid, type, whole(value, { max: highestSetting(type) }))
          else throw badRequest()
          return null
        },
      },
      'ws.wsHandler.updateLocation': {
        who: 'user',
        run({ uid }, body) {
          const [province, city] = [text(body.resideprovince, 20), text(body.residecity, 20)]
          // The city must belong to that very province; an unknown province yields undefined and
          // is refused too.
          if (!regions.get(province)?.includes(city)) throw refuse('没有这个地区，请重新选择')
          accounts.change(uid, { province, city })
          return null
        },
      },
    }),
    api: apiOps({
      /** The picture becomes the avatar; the one before it goes. */
      'self/upload': {
        who: 'user',
        fills: () => true,
        run({ uid, address }, { uploadFile }) {
          // A bad picture throws before anything is stored. The old avatar goes last, when the
          // account already names the new one.
          const avatar = uploads.add(readPicture(uploadFile))
          const { avatar: before } = accounts.get(uid)
          accounts.change(uid, { avatar })
          uploads.remove(before)
          return address + avatar
        },
      },
      'self/name_auth': {
        who: 'user',
        run({ uid }, body) {
          const realname = text(body.name, 20)
          // Upper case lets a final x pass as X.
          const idcard = text(body.idcard, 18).toUpperCase()
          if (!/^[\p{L}·. ]{2,}$/u.test(realname)) throw refuse('请输入真实姓名')
          if (idcard.length === 15) throw refuse('15 位的旧身份证已停用，请填写 18 位号码')
          if (!isIdCard(idcard)) throw refuse('身份证号不正确，请核对')
          // Only the masked number is handed on to the account.
          accounts.change(uid, { realname, idcard: maskedIdCard(idcard) })
          return null
        },
      },
      'self/name_auth_dele': {
        who: 'user',
        run({ uid }) {
          accounts.change(uid, { realname: undefined, idcard: undefined })
          return null
        },
      },
    }),
  }
}
