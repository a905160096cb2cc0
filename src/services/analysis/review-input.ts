import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import type { ChessData, OpenedRecord } from '@/core/protocol/records'
import type { Side } from '@/rules/board'
import { parseStart } from '@/rules/position'
import { buildLinearTree, readSavedTree } from '@/rules/tree/build-tree'
import type { TreeNode } from '@/rules/tree/tree-node'
import type { ReportHandoff } from '@/utils/handoff'
import { resolveMediaUrl } from '@/utils/pictures/media-url'

export interface ReviewedPlayer {
  name: string
  avatar: string
  /** "" when he is no user. */
  uid: string
  /** Percent of his moves that an engine would have played too, as far as the service has counted them. */
  similar: number | null
}

export interface ReviewedGame {
  /** 1 red won, 2 black won, 3 draw. */
  result: number
  players: Record<Side, ReviewedPlayer>
}

export interface ReviewInput {
  game: ReviewedGame
  nodes: TreeNode[]
  /** Other prices for faults than the usual ones. */
  analyseParam?: unknown
}

/** Reads a record of the service; null when it has none. */
export function buildReviewInput(data: unknown): ReviewInput | null {
  const { chessdata = {}, analyseParam } = record<OpenedRecord>(data)
  if (!isPlainObject(chessdata)) return null
  const game = record<ChessData>(chessdata)
  return {
    nodes: readSavedTree({ fen: game.fen, moves: game.moves, notes: game.notes }),
    analyseParam,
    game: {
      result: numberOf(game.result),
      players: {
        red: player(game.redname ?? '红方', game.redavatar, game.reduid, game.redenginesimilar),
        black: player(game.blackname ?? '黑方', game.blackavatar, game.blackuid, game.blackenginesimilar),
      },
    },
  }
}

/** A game that only this device has. */
export function localReviewInput({ initialFen, moves, redName, blackName, result }: Extract<ReportHandoff, { kind: 'local' }>): ReviewInput {
  return {
    nodes: buildLinearTree(moves, parseStart(initialFen)),
    game: { result: result ?? 0, players: { red: player(redName || '红方'), black: player(blackName || '黑方') } },
  }
}

function player(name: unknown, avatar?: unknown, uid?: unknown, similar?: unknown): ReviewedPlayer {
  const share = Number(similar)
  return { name: textOf(name), avatar: resolveMediaUrl(avatar), uid: textOf(uid), similar: share >= 0 ? share : null }
}
