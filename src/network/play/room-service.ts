import * as routes from '@/core/protocol/routes'
import { asker, type SendMessage } from '@/network/connection/send-message'

export type RoomService = ReturnType<typeof createRoomService>

/** Rooms with people in them, and the ways into them. */
export function createRoomService({ sendMessage }: { sendMessage: SendMessage }) {
  const ask = asker(sendMessage)
  return {
    /** Refuses a number that no room has; nobody goes anywhere. */
    findRoom: ask(routes.routeFindRoom),
    joinRoom: ask(routes.routeJoinRoom),
    getPlayData: ask(routes.routeGetPlayData),
    getUntoldEndings: ask(routes.routeGetUntoldEndings),
    confirmEnding: ask(routes.routeConfirmEnding),
    /** The user gets the record of the game in his room when it has ended, or not any more. */
    collect: ask(routes.routeCollect),
    leaveRoom: ask(routes.routeLeaveRoom),
    chessMove: ask(routes.routeChessMove),
    vote: ask(routes.routeVote),
    voteApply: ask(routes.routeVoteApply),
    userChat: ask(routes.routeUserChat),
    forbidUser: ask(routes.routeForbidden),
    createHydzRoom: ask(routes.routeCreateHydzRoom),
    updateRoom: ask(routes.routeUpdateRoom),
    kickRoom: ask(routes.routeKickRoom),
    invitePlay: ask(routes.routeInvitePlay),
    invitePlayApply: ask(routes.routeInvitePlayApply),
  }
}
