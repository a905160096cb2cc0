/*
 * Maps the room messages of the socket to calls on the service's room objects. A handler reads its
 * untyped body with the input readers, adds the uid of the asker and passes both on; turns, seats
 * and votes are judged in the objects called, which throw their refusals. What comes back is null,
 * data, or data with a text for the user by way of `say`. Checks that need no room stand before
 * the call, so a malformed body changes nothing.
 */
import { roomRoles, voteTypes, type RoomMove, type RoomRole, type SeatRefusal } from '@/core/protocol/room'
import { words } from '@/core/protocol/words'
import { readWireMove } from '@/rules/wire-move'
import { memberOf, record } from '@/core/json'
import { badRequest } from '../core/refusal'
import type { Operations, Service } from '../service'
import { codeOf, needed, oneOf, text, truth, uid as readUid, whole } from '../wire/input'
import { say, socketOps } from '../wire/registry'
import type { Chair } from './chair'
import { readTimeRule } from './time-rule'

const longestLine = 200
/**
 * Both texts say that the user is watching, which holds because joinRoom has let him in as a
 * watcher by the time they are sent.
 */
const refusals: Readonly<Record<SeatRefusal['needs'], string>> = {
  membership: '加入棋社后才能入座，您正在观战',
  password: '该桌已加锁，需要密码，您正在观战',
}

/** Without a role he takes the seat that is free. */
function roleOf({ role }: { role: unknown }): RoomRole | undefined {
  return role === undefined ? undefined : memberOf(roomRoles, whole(role))
}

/**
 * Roles count from 1 and chairs from 0: role 2 gives chair 1, role 1 gives chair 0, the reverse of
 * `roleIn`.
 */
const chairFor = ({ role }: { role: unknown }): Chair => (whole(role, { min: 1, max: 2, or: 1 }) === 2 ? 1 : 0)

export function roomOperations({ clubTables, friendRooms, games, roomChat, rooms, untoldEndings, view, visits }: Service): Operations {
  return {
    socket: socketOps({
      'game.gameHandler.findRoom': {
        who: 'user',
        run(_asker, { roomID }) {
          visits.find(whole(roomID))
          return null
        },
      },
      'game.gameHandler.joinRoom': {
        who: 'user',
        run({ uid }, body) {
          const [roomID, role] = [whole(body.roomID), roleOf(body)]
          // Role 3 watches and needs no seat, so the room isn't looked up and no refusal can
          // arise. A room that isn't found skips the check too and is left to `visits.join`.
          const room = role === 3 ? undefined : rooms.get(roomID)
          // A password that wasn't sent stays undefined, apart from one that was sent empty.
          const refusal = room ? clubTables.seatRefusal(uid, room, body.password === undefined ? undefined : text(body.password, 20)) : null
          if (!refusal) return visits.join(uid, roomID, role)
          // Who is refused a seat still enters, with role 3 in place of the one he asked for.
          // `seatRefusal` tells the app what he lacks.
          return say(refusals[refusal.needs], { ...visits.join(uid, roomID, 3), seatRefusal: refusal })
        },
      },
      'game.gameHandler.getUntoldEndings': { who: 'user', run: ({ uid }) => untoldEndings.of(uid) },
      'game.gameHandler.confirmEnding': {
        who: 'user',
        run({ uid }, { roomID }) {
          untoldEndings.told(uid, whole(roomID))
          return null
        },
      },
      'game.gameHandler.getPlayData': {
        who: 'user',
        run({ uid }, { here }) {
          if (truth(here)) friendRooms.welcomeBack(rooms.roomOf(uid), uid)
          // The room is looked up again because rooms are replaced, not changed: an object fetched
          // before `welcomeBack` would miss whatever that saved.
          return view.payload(rooms.roomOf(uid), uid)
        },
      },
      'game.gameHandler.leaveRoom': {
        who: 'user',
        run({ uid }, { roomID }) {
          visits.leave(uid, whole(roomID))
          return null
        },
      },
      'game.gameHandler.chessMove': {
        who: 'user',
        run({ uid }, { roomID, move_chess_data }) {
          const points = readWireMove(move_chess_data)
          if (!points) throw badRequest()
          // The position the app had before the move, as text. `games.move` compares it with the
          // game's own and sends the current state back if the boards differ.
          const known = needed(record<RoomMove['move_chess_data']>(move_chess_data).board, 200)
          // A text here is a warning about a move that has been played, not a refusal; those are
          // thrown.
          return say(games.move(uid, whole(roomID), points, known) ?? '', null)
        },
      },
      'game.gameHandler.vote': {
        who: 'user',
        run({ uid }, { type }) {
          games.vote(uid, codeOf(type, voteTypes))
          return null
        },
      },
      'game.gameHandler.voteApply': {
        who: 'user',
        run({ uid }, { type, agree }) {
          // Refuses watchers and rooms without a running game. `answer` then refuses a type that
          // isn't the one asked, or an answer from the asker himself: agreeing to a draw while a
          // take-back is open fails.
          const played = games.seatOf(uid)
          games.answer(played, played.chair, codeOf(type, voteTypes), truth(agree))
          return null
        },
      },
      'game.gameHandler.userChat': {
        who: 'user',
        run({ uid }, { content, name }) {
          // Apps look for a sound or a picture of that name.
          if (!/^[\w-]{0,40}$/.test(text(name, 40))) throw badRequest()
          roomChat.say(uid, needed(content, longestLine), text(name, 40))
          return null
        },
      },
      'game.gameHandler.forbidden': {
        who: 'user',
        // The lower bound is -1 because that number stands for everybody who watches.
        run: ({ uid }, { forbiddenUid }) => ({ isForbidden: roomChat.toggleMute(uid, whole(forbiddenUid, { min: -1 })) }),
      },
      'game.gameHandler.createHydzRoom': {
        who: 'user',
        run({ uid }, body) {
          // Without a type no room is made: the message sets the rule of one that exists.
          if (body.type === undefined) return { roomID: friendRooms.setRule(uid, readTimeRule(body.timeRule)).id }
          if (oneOf(body.type, ['hydz', 'QS']) === 'hydz') {
            return { roomID: friendRooms.create(uid, chairFor(body), { type: 'HYDZ', rule: readTimeRule(body.timeRule) }).id }
          }
          const wish = { chair: chairFor(body), password: text(body.password, 20) }
          // A club's table gets no rule here, unlike a friend room; its creator chooses one later
          // through the branch without a type.
          const { room, isNew } = clubTables.open(uid, readUid(body.numbers), whole(body.tableIndex), wish)
          // A table that was open already is no error: the app gets its room's id together with
          // the notice.
          return say(isNew ? '' : words.tableTaken, { roomID: room.id })
        },
      },
      'game.gameHandler.updateRoom': {
        who: 'user',
        run({ uid }, { status, initMap }) {
          // A layout takes precedence: when `initMap` is sent, `status` isn't even read.
          if (initMap !== undefined) friendRooms.setLayout(uid, needed(initMap, 200))
          else if (whole(status) === 1) {
            const room = rooms.roomOf(uid)
            // Has to come before `setReady`, so that a player it turns down isn't marked as ready.
            clubTables.checkPlayer(uid, room)
            friendRooms.setReady(room, uid)
          } else throw badRequest()
          return null
        },
      },
      'game.gameHandler.kickRoom': {
        who: 'user',
        run({ uid }, { kickUid }) {
          friendRooms.kick(uid, readUid(kickUid))
          return null
        },
      },
    }),
  }
}
