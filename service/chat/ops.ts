/*
 * Binds the routes of private chats, group chats and notices to the modules that do the work. Each
 * `run` turns the unchecked body into typed values, calls a module with them and shapes the
 * answer. `draft`, `part` and `group` are shared so that private and group routes read the same
 * fields in the same way. Pictures are stored as paths and get the address by which the caller
 * knows the service only on the way out.
 */
import {
  checkedTypes, groupTypes, messageTypes, noticeChannels, type ChatPart, type InteractionKind, type InteractionRow,
} from '@/core/protocol/chat'
import type { PageQuery } from '@/core/protocol/page-query'
import { wholeAddress } from '../core/addresses'
import { badRequest, Refusal } from '../core/refusal'
import type { Operations, Service } from '../service'
import { codeOf, needed, oneOf, page, text, uid as readUid, whole, type Asked } from '../wire/input'
import { apiOps, raw, say, socketOps, type Call } from '../wire/registry'
import { chatList } from './chat-list'
import { located, type Group } from './group-chats'
import type { Draft, Part } from './messages'
import { contentChecks } from '../common/moderation'
import { allChannels } from './notices'
import { chatRow } from './private-chats'

const psize = 20
const historySize = 18

export function chatOperations(service: Service): Operations {
  const { groupChats, members, notices, privateChats } = service

  // Content that isn't a string is refused instead of converted. An empty `sendid` becomes
  // undefined, so that unnamed messages aren't taken for repeats of each other.
  function draft(type: unknown, { content, sendid }: { content: unknown; sendid: unknown }): Draft {
    if (typeof content !== 'string') throw badRequest()
    return { type: codeOf(type, messageTypes, messageTypes.text), content, sendid: text(sendid, 64) || undefined }
  }

  // `after` must stay out unless it was asked for, because its mere presence, even as 0, turns the
  // order of selection in `Messages.page`. With `after` 40 the page holds the first messages above
  // 40, without it the newest below `before`.
  const part = (body: Asked<ChatPart>): Part => ({
    ...page(body, historySize),
    before: whole(body.before, { min: 1, or: Number.MAX_SAFE_INTEGER }),
    ...(body.after !== undefined && { after: whole(body.after) }),
  })

  // What is no number becomes channel 0 instead of NaN; whether such a group exists is for
  // `GroupChats` to say.
  const group = (type: unknown, channel: unknown): Group => ({ type: oneOf(type, groupTypes), channel: Number(needed(channel, 64)) || 0 })

  function interactions(kind: InteractionKind) {
    return {
      who: 'user' as const,
      run: ({ uid, address }: Call, body: Asked<PageQuery>): InteractionRow[] =>
        notices.interactionPage(uid, kind, page(body, psize)).map((row) => {
          // Only the number of the person is kept with the notice, so name and picture are looked
          // up at each reading.
          const { nickname, avatar } = members.row(row.uid, uid)
          return { ...row, nickname, avatar, images: row.images && wholeAddress(row.images, address) }
        }),
    }
  }

  return {
    socket: socketOps({
      'game.gameHandler.getChatList': { who: 'user', run: ({ uid }, body) => chatList(service, uid, page(body, psize)) },
      'game.gameHandler.getChatMessage': {
        who: 'user',
        run: ({ uid, address }, body) =>
          privateChats.page(uid, readUid(body.friendid), part(body)).map((message) => chatRow(message, address)),
      },
      'game.gameHandler.sendChatMessage': {
        who: 'user',
        fills: () => true,
        mostAnHour: 2000,
        run: ({ uid, address, asker }, body) => chatRow(privateChats.send(uid, readUid(body.friendid), { ...draft(body.type, body), asker }), address),
      },
      'game.gameHandler.updateMessageStatus': {
        who: 'user',
        run({ uid }, { messageid }) {
          privateChats.read(uid, whole(messageid, { min: 1 }))
          return null
        },
      },
      'game.gameHandler.joinGroup': {
        who: 'user',
        run({ uid, connection }, { type, creatorID }) {
          // Pushes go to the joined connection, so a call without one has nothing to join with.
          if (!connection) throw badRequest()
          groupChats.join(uid, group(type, creatorID), connection)
          return null
        },
      },
      'game.gameHandler.getChatGroupMessage': {
        who: 'user',
        run({ uid, address }, body) {
          const asked = group(body.groupType, body.groupid)
          // `GroupChats.send` shapes its pushes with the same `row` and `located`, so a message
          // looks alike in history and push.
          return groupChats.page(uid, asked, part(body)).map((message) => located(groupChats.row(message, asked), address))
        },
      },
      'game.gameHandler.sendGroupChatMessage': {
        who: 'user',
        fills: () => true,
        mostAnHour: 1000,
        run({ uid, address }, body) {
          // The group is named by `creatorID` here and when joining, but by `groupid` when
          // reading; both end up as its channel.
          const named = group(body.groupType, body.creatorID)
          return located(groupChats.row(groupChats.send(uid, named, draft(body.msgType, body)), named), address)
        },
      },
      'game.gameHandler.getNoticeNums': { who: 'user', run: ({ uid }) => notices.tabs(uid) },
      'game.gameHandler.getMessageNums': {
        who: 'user',
        run: ({ uid }) => ({ nums: notices.allUnread(uid) + privateChats.allUnread(uid) }),
      },
      'game.gameHandler.dealNotice': {
        who: 'user',
        run({ uid }, { type, friendid }) {
          // 'user' is no notice channel but the type of private chats in the chat list, and the
          // one case in which `friendid` is read.
          if (type === 'user') privateChats.readAll(uid, readUid(friendid))
          else notices.readAll(uid, oneOf(type, allChannels))
          return null
        },
      },
      'game.gameHandler.getSystemNoticeList': {
        who: 'user',
        run: ({ uid }, body) => notices.page(uid, oneOf(body.type, noticeChannels), page(body, psize)),
      },
      'game.gameHandler.getPrizeList': interactions('prize'),
      'game.gameHandler.getCommentList': interactions('comment'),
      'game.gameHandler.getCollectList': interactions('collect'),
    }),
    api: apiOps({
      /** Asked before something is sent; what is stored is checked again. */
      'message/chat_check': {
        who: 'user',
        run(_call, { text, type }) {
          try {
            contentChecks[codeOf(type, checkedTypes, checkedTypes.text)](String(text ?? ''))
            return raw({ conclusionType: 1, data: [] })
          } catch (error) {
            // Only a refusal becomes a verdict on the content. Any other error is thrown on, so
            // that a failure isn't shown as a forbidden text.
            if (!(error instanceof Refusal)) throw error
            return raw({ conclusionType: 2, data: [{ msg: error.message }] })
          }
        },
      },
      'message/chat_delete': {
        who: 'user',
        run({ uid }, { messageid }) {
          // Hides it from the caller alone; the other person keeps the message.
          privateChats.hide(uid, whole(messageid, { min: 1 }))
          return say('已删除', null)
        },
      },
    }),
  }
}
