/*
 * Turns requests about records into calls of the services that keep them: it reads and bounds the
 * fields of a body, picks the service and shapes the answer. Saving takes one of two ways. A game
 * against the computer is a single line of moves that goes through the referee, anything else is a
 * tree for the user's own records. Opening a record and clicking its like both pass
 * `playedGames.need`, which refuses what the asker may not see.
 */
import { isKeyOf, parseJsonText } from '@/core/json'
import { originOfSource, type OpenedRecord, type SaveChessBody } from '@/core/protocol/records'
import { words as agreed } from '@/core/protocol/words'
import { missedMateLoss } from '@/rules/analysis/move-grade'
import type { Side } from '@/rules/board'
import { formatPosition } from '@/rules/position'
import { badRequest, loginNeeded } from '../core/refusal'
import { readGameMoves } from '../engine/game-moves'
import { levelRows } from '../engine/levels'
import { readPosition } from '../engine/position'
import type { Operations, Service } from '../service'
import { ids, oneOf, page, text, uid as readUid, whole, type Asked } from '../wire/input'
import { apiOps, raw, socketOps } from '../wire/registry'
import { chessData, recordRow } from './record-view'
import { readMoves, readTree, stepAt } from './saved-tree'
import { writtenPosition } from './written-position'

const longestTree = 1_000_000
const longestNotes = 1_000_000
const longestTitle = 200
const longestName = 60
/**
 * The highest result that is accepted, and the one that stands in for a missing one in a user's
 * own record.
 */
const noResult = 4
const sides: readonly Side[] = ['red', 'black']

/** The digits of each ply; a game against the computer has no variations. */
function stepsOf(written: string): string[] {
  const steps: string[] = []
  readMoves(written, (at, id, perid) => {
    // Ids count up from 1 and each move names the one before it as its parent: 1 after 0, 2 after
    // 1. A second move with parent 0 would be a variation and is refused.
    if (at < 0 || id !== steps.length + 1 || perid !== steps.length) throw badRequest()
    steps.push(stepAt(written, at))
  })
  if (steps.length === 0) throw badRequest()
  return steps
}

export function recordOperations({ accounts, collections, ownRecords, playedGames, recordLikes, records, referee }: Service): Operations {
  function saveComputerGame(uid: number, body: Asked<SaveChessBody>): number {
    const start = readPosition(body.fen)
    const moves = readGameMoves(start, stepsOf(text(body.moves, longestTree)))
    if (!moves) throw badRequest('棋谱中有不合法的着法')
    const game = { fen: formatPosition(start), moves, result: whole(body.result, { min: 1, max: 3 }), reason: text(body.reason, 50) }
    const computer = oneOf(body.computer, sides)
    const levelName = levelRows[whole(body.level, { or: 0 })]?.name ?? ''
    // The record is made in a function that is handed over, so nothing is stored here before
    // `settle` calls it.
    return referee.settle(uid, text(body.gid, 64), game, () => records.addComputerGame({ uid, computer, levelName, ...game }))
  }

  function saveOwn(uid: number, body: Asked<SaveChessBody>): number {
    const { source } = body
    if (!isKeyOf(originOfSource, source)) throw badRequest()
    const tree = readTree(writtenPosition(body.fen), text(body.moves, longestTree), text(body.newnotes, longestNotes))
    // A missing id reads as 0 and leads to a new record. With an id only the tree is replaced;
    // title, result and reason in the body are ignored.
    const chessid = whole(body.chessid, { or: 0 })
    if (chessid) return ownRecords.update(uid, chessid, tree)
    // A result of 0 or none becomes `noResult`. The `attempt` lets a repeated request find the
    // record that the first one made.
    return ownRecords.create(uid, tree, {
      source,
      attempt: text(body.attempt, 64),
      title: text(body.title, longestTitle),
      result: whole(body.result, { max: noResult, or: 0 }) || noResult,
      reason: text(body.reason, 50),
      ...(body.computer !== undefined && { computer: oneOf(body.computer, sides) }),
    })
  }

  function open(uid: number, { chessid }: { chessid: unknown }): OpenedRecord {
    // Seeing isn't editing: a player or a reader of a shared record gets it with `canEdit` 0,
    // unless he is its maker.
    const record = playedGames.need(readUid(chessid), uid)
    return {
      chessdata: chessData(record, records.treeOf(record), accounts),
      title: record.title,
      canEdit: record.maker === uid ? 1 : 0,
      iscollected: collections.has(uid, 'chess', String(record.id)) ? 1 : 0,
      analyseParam: { BS: { S: missedMateLoss } },
    }
  }

  return {
    socket: socketOps({
      'ws.wsHandler.getSelfChesses': {
        who: 'any',
        run({ uid }, body) {
          // Without a login there is no list of his own to show, but somebody else's can be asked
          // for by `infoUid`.
          if (!uid && !body.infoUid) throw loginNeeded()
          const [rows, words] = [page(body, 20), text(body.title, longestTitle)]
          if (body.op === 'publish') return ownRecords.page(uid, rows, words).map(recordRow)
          if (whole(body.type, { or: 0 }) === 2) return playedGames.pageOfLevels(uid, rows, words).map(recordRow)
          // The two cases above show the asker's own records and don't look at `infoUid`; here the
          // settings of the person named decide.
          return playedGames.page(readUid(body.infoUid), uid, rows, words).map(recordRow)
        },
      },
      'ws.wsHandler.saveChess': {
        who: 'user',
        fills: ({ source }) => source !== 'man_machine',
        mostAnHour: 1000,
        run: ({ uid }, body) => ({ chessid: body.source === 'man_machine' ? saveComputerGame(uid, body) : saveOwn(uid, body) }),
      },
      'ws.wsHandler.editChess': {
        who: 'user',
        run({ uid }, body) {
          ownRecords.edit(uid, readUid(body.chessid), {
            title: text(body.title, longestTitle),
            redname: text(body.redname, longestName),
            blackname: text(body.blackname, longestName),
            result: whole(body.result, { min: 1, max: noResult, or: noResult }),
          })
          return null
        },
      },
      'ws.wsHandler.deleteChess': {
        who: 'user',
        run({ uid }, body) {
          ownRecords.remove(uid, ids(body.chessid))
          return null
        },
      },
      'ws.wsHandler.getChess': { who: 'user', run: ({ uid }, body) => open(uid, body) },
      'ws.wsHandler.getAnalyse': { who: 'user', run: ({ uid }, body) => open(uid, body) },
    }),
    api: apiOps({
      'chess/gongyy_chess_dele': {
        who: 'user',
        run({ uid }, { chessid }) {
          playedGames.hide(uid, ids(parseJsonText(chessid)))
          return null
        },
      },
      // The app reads the other answers from their message.
      'chess/chess_like_count': { who: 'any', run: (_call, { chessid }) => raw({ message: recordLikes.count(readUid(chessid)) }) },
      'chess/chess_like_get': {
        who: 'any',
        run: ({ uid }, { chessid }) => raw({ message: recordLikes.has(readUid(chessid), uid) ? { chessid: readUid(chessid) } : '' }),
      },
      'chess/chess_like_click': {
        who: 'user',
        mostAnHour: 1000,
        run({ uid }, body) {
          // `need` comes first, so that a like can't be set on a record that he may not read.
          const { id = 0 } = playedGames.need(readUid(body.chessid), uid)
          return raw({ message: { info: recordLikes.toggle(id, uid) ? '点赞成功' : agreed.likeGone } })
        },
      },
    }),
  }
}
