/*
 * Gives pages one object through which they call the game server's routes and listen to its
 * pushes. A request goes from a method made by `ask` straight to `sendMessage`. A push goes from
 * the client through `forward` into a local emitter, and from there to the handlers, but only
 * between `bindPushEvents` and `unbindPushEvents`; two engine pushes skip the emitter. Saving and
 * deleting a record do one thing more: they drop cached analysis that the change has made useless.
 */
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { isPlainObject } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import type { Route, SocketOps } from '@/core/protocol/socket-ops'
import { dropAnalyseCache } from '@/utils/analyse-cache'
import type { SendMessage } from './send-message'
import type { PushEvents, SocketClient } from './socket-client'

/**
 * One pair of the push table: the name on the wire first, then the name of the event for pages.
 */
type Forwarded = (typeof routes.gamePushTable)[number]
/**
 * Keyed by the event's name, with the payload of the push it is paired with. A new pair in the
 * table thus adds its event here without further typing.
 */
export type GameEvents = { [Pair in Forwarded as Pair[1]]: PushEvents[Pair[0]] }

export interface ServiceOptions {
  sendMessage: SendMessage
  /**
   * Only subscribing is needed; opening and closing the connection is left to others.
   */
  client: Pick<SocketClient, 'on'>
}

/**
 * Derived from the factory, so a method added to the returned object is part of the type at once.
 */
export type GameService = ReturnType<typeof createGameService>

/** Everything that pages ask the game server, one method for each route, and what it pushes. */
export function createGameService({ sendMessage, client }: ServiceOptions) {
  // Handlers of pages live here, not at the client. They stay subscribed through an unbind and
  // hear again after the next bind.
  const events = new EventEmitter<GameEvents>()
  // Also tells whether the table is bound: empty means it isn't.
  let unsubscribers: (() => void)[] = []

  // Fixes the route and gives back the method; nothing is sent until that method is called. The
  // types of body and reply follow from the route, and `shouldRetry` is handed on untouched.
  const ask =
    <R extends Route>(route: R) =>
    (body?: SocketOps[R]['req'], shouldRetry?: () => boolean) =>
      sendMessage(route, body, shouldRetry)

  // Fixes the event in the same way. The method it makes returns the function that ends the
  // subscription, which the caller has to keep.
  const heard =
    <E extends keyof GameEvents>(event: E) =>
    (handler: Handler<GameEvents[E]>) =>
      events.on(event, handler)

  // Passes one push on under its event name, payload unchanged, and returns the function that
  // stops it.
  function forward([push, event]: Forwarded): () => void {
    return client.on(push, (payload: GameEvents[typeof event]) => events.emit(event, payload))
  }

  // Made outside the returned object because its methods of the same name wrap these two with the
  // care for the cache.
  const saveChess = ask(routes.routeSaveChess)
  const deleteChess = ask(routes.routeDeleteChess)

  return {
    on: <E extends keyof GameEvents>(event: E, handler: Handler<GameEvents[E]>) => events.on(event, handler),

    /** From now on the pushes of the table arrive as events. */
    bindPushEvents(): void {
      // A second call changes nothing. Without the check each push would be forwarded twice, and
      // the first set of unsubscribers would be lost.
      if (unsubscribers.length === 0) unsubscribers = routes.gamePushTable.map(forward)
    },
    unbindPushEvents(): void {
      for (const stop of unsubscribers) stop()
      // Emptied so that `bindPushEvents` can bind again and a repeated unbind has nothing to stop.
      unsubscribers = []
    },
    onGameStart: heard('gameStart'),
    onKicked: heard('kicked'),
    onChessMove: heard('chessMove'),
    onGameEnd: heard('gameEnd'),
    onUserChat: heard('userChat'),
    onVoteApply: heard('voteApply'),
    onUndoChess: heard('undoChess'),
    onInvitePlayPush: heard('invitePlayPush'),
    onAnalyseData: heard('analyseData'),
    onCheck: heard('check'),
    onCloseRoom: heard('closeRoom'),
    onKickRoom: heard('kickRoom'),
    onUserOutLine: heard('userOutLine'),
    onUserInLine: heard('userInLine'),
    onUserEnter: heard('userEnter'),
    onLeaveRoomPush: heard('leaveRoomPush'),
    onResetRoom: heard('resetRoom'),
    onUpdateRoomPush: heard('updateRoomPush'),
    onChangeCreator: heard('changeCreator'),

    // Engine answers arrive whether the others are bound or not.
    onBestMoveData: (handler: Handler<PushEvents[typeof routes.pushBestMoveData]>) =>
      client.on(routes.pushBestMoveData, handler),
    // Subscribed at the client itself, so `unbindPushEvents` doesn't end it; only the returned
    // function does.
    onAnalyseAnalyseData: (handler: Handler<PushEvents[typeof routes.pushAnalyseAnalyseData]>) =>
      client.on(routes.pushAnalyseAnalyseData, handler),

    joinRoom: ask(routes.routeJoinRoom),
    getPlayData: ask(routes.routeGetPlayData),
    leaveRoom: ask(routes.routeLeaveRoom),
    chessMove: ask(routes.routeChessMove),
    vote: ask(routes.routeVote),
    voteApply: ask(routes.routeVoteApply),
    userChat: ask(routes.routeUserChat),
    collect: ask(routes.routeCollect),
    userCollect: ask(routes.routeUserCollect),
    zhhCollect: ask(routes.routeZhhCollect),
    forbidUser: ask(routes.routeForbidden),
    updateRoom: ask(routes.routeUpdateRoom),
    kickRoom: ask(routes.routeKickRoom),
    kickRoomByManager: ask(routes.routeKickRoomByManager),
    createHydzRoom: ask(routes.routeCreateHydzRoom),
    getFriendList: ask(routes.routeGetFriendList),
    getGameEndInfo: ask(routes.routeGetGameEndInfo),
    invitePlay: ask(routes.routeInvitePlay),
    invitePlayApply: ask(routes.routeInvitePlayApply),
    inGuanka: ask(routes.routeInGuanka),
    getShare: ask(routes.routeGetShare),

    getBestMove: ask(routes.routeGetBestMove),
    getData: ask(routes.routeGetData),
    stopHighData: ask(routes.routeStopHighData),
    getScore: ask(routes.routeGetScore),
    mmStart: ask(routes.routeMmStart),
    mmEnd: ask(routes.routeMmEnd),
    getAnalyse: ask(routes.routeGetAnalyse),

    getGuankaList: ask(routes.routeGetGuankaList),
    getManMachine: ask(routes.routeGetManMachine),
    getCommonData: ask(routes.routeGetCommonData),
    getCreditScoreSetting: ask(routes.routeGetCreditScoreSetting),
    getDescription: ask(routes.routeGetDescription),

    getChesses: ask(routes.routeGetChesses),
    getChess: ask(routes.routeGetChess),
    getSelfChesses: ask(routes.routeGetSelfChesses),
    editChess: ask(routes.routeEditChess),
    searchChess: ask(routes.routeSearchChess),
    searchInit: ask(routes.routeSearchInit),
    getChessCategory: ask(routes.routeGetChessCategory),
    updateCollect: ask(routes.routeUpdateCollect),
    getCollects: ask(routes.routeGetCollects),
    dealCat: ask(routes.routeDealCat),
    dealFenTag: ask(routes.routeDealFenTag),

    /** A review of the record as it was is of no use any more. */
    async saveChess(body: SocketOps[typeof routes.routeSaveChess]['req']) {
      const reply = await saveChess(body)
      // Both ids count: the one that was sent names the record that was changed, the one in the
      // reply the record as the server filed it. A refused save leaves the cache alone, and so
      // does a request that fails, since the await then throws before this line.
      if (succeeded(reply)) dropAnalyseCache([chessidOf(body), chessidOf(reply.data)])
      return reply
    },
    async deleteChess(body: SocketOps[typeof routes.routeDeleteChess]['req']) {
      const reply = await deleteChess(body)
      // The request alone names the record here. The reply is returned whether it succeeded or
      // not, so the caller still has to look at it.
      if (succeeded(reply)) dropAnalyseCache(chessidOf(body))
      return reply
    },

    getUserTree: ask(routes.routeGetUserTree),
    getQpzj: ask(routes.routeGetQpzj),
    getChessesByFen: ask(routes.routeGetChessesByFen),
    getUserKjCategories: ask(routes.routeGetUserKjCategories),
    getChessesByCid: ask(routes.routeGetChessesByCid),
    getLessonsByCid: ask(routes.routeGetLessonsByCid),
    getUserStatistics: ask(routes.routeGetUserStatistics),
    getProgress: ask(routes.routeGetProgress),
    getAssociationKjCategories: ask(routes.routeGetAssociationKjCategories),
    getAIplayerList: ask(routes.routeGetAIplayerList),

    getAssociations: ask(routes.routeGetAssociations),
    getAssociation: ask(routes.routeGetAssociation),
    createAssociation: ask(routes.routeCreateAssociation),
    joinAssociation: ask(routes.routeJoinAssociation),
    outAssociation: ask(routes.routeOutAssociation),
    updateAssociation: ask(routes.routeUpdateAssociation),

    getEventList: ask(routes.routeGetEventList),
    getPlayers: ask(routes.routeGetPlayers),
    getPlayer: ask(routes.routeGetPlayer),
    getPlayerVs: ask(routes.routeGetPlayerVs),
    getReports: ask(routes.routeGetReports),
    feedback: ask(routes.routeFeedback),
    getFeedback: ask(routes.routeGetFeedback),
    getScoreRecord: ask(routes.routeGetScoreRecord),
    updateSetting: ask(routes.routeUpdateSetting),
    updateLocation: ask(routes.routeUpdateLocation),
  }
}

function chessidOf(value: unknown): unknown {
  // Takes any value, as a reply's data needn't be an object; without one the id is undefined.
  return isPlainObject(value) ? value.chessid : undefined
}
