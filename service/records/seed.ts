/*
 * Fills a service with sample data: folders, positions and tags for one user, many records for
 * another. It goes through the service's own methods and writes no rows itself, so seeded data
 * passes the same code as real input. Folders come before the positions filed in them, and
 * positions and tags before the links between them. Moves are written in coordinates and turned
 * into the app's tree text, which is then read like a saved game.
 */
import { toDigitMove } from '@/rules/move-text'
import { formatPosition, positionsAlong, startFen, startPosition } from '@/rules/position'
import type { Service } from '../service'
import { readTree, type SavedTree } from './saved-tree'

/** A rook mates: the generals may not face each other. */
const lastStep = '3k5/9/9/9/9/9/9/9/4R4/4K4 w'

const openings: readonly [title: string, moves: string][] = [
  ['中炮过河车对屏风马平炮兑车', 'h2e2 h9g7 h0g2 i9h9 i0h0 b9c7 c3c4 g6g5 h0h6 h7i7 h6g6 i7i8'],
  ['顺炮直车对横车', 'h2e2 h7e7 h0g2 h9g7 i0h0 i9i8 h0h6 i8d8'],
  ['仙人指路对卒底炮', 'c3c4 b7c7 h2e2 c9e7 h0g2 h9g7'],
  ['飞相对左中炮', 'g0e2 h7e7 h0g2 h9g7 i0h0 i9h9'],
  ['起马对挺卒', 'h0g2 g6g5 i0i1 h9g7'],
]

/** 1001 has positions in folders, 1008 more records than a page holds; 1004 finds every list empty. */
export function seedRecords({ collections, folders, ownRecords, positionTags }: Service): void {
  for (const name of ['常用布局', '残局要点']) folders.add(1001, 'fen', name)
  // The list has another entry ahead of the two folders just added, so the first one is skipped.
  const [, first, second] = folders.list(1001, 'fen')
  const positions = positionsAlong(startPosition, openings[0]![1].split(' ')).map(formatPosition)
  collections.file(1001, 'fen', positions, { folder: second?.id ?? 0 })
  collections.file(1001, 'fen', [lastStep], { folder: first?.id ?? 0 })
  for (const name of ['常错', '精彩']) positionTags.add(1001, name)
  const tags = positionTags.list(1001).map(({ id }) => id)
  const tagged = collections.positions(1001, { folder: second?.id ?? 0 }, { limit: 3, offset: 0 })
  // Each of the first three positions gets both tags.
  positionTags.bind(1001, tagged.flatMap(({ id }) => id ?? []), tags)

  const mate = treeOf('e1d1', lastStep)
  for (let index = 0; index < 20; index++) {
    ownRecords.create(1008, mate, { source: 'practice', attempt: '', result: 1, reason: '绝杀', computer: 'black' })
  }
  // User 1008 is named twice: 20 practice records and 2 times 5 openings make 30, while 1001 gets
  // 5.
  for (const uid of [1008, 1008, 1001]) {
    for (const [title, moves] of openings) {
      const id = ownRecords.create(uid, treeOf(moves, startFen), { source: 'create', attempt: '', result: 4, reason: '' })
      ownRecords.edit(uid, id, { title, redname: '', blackname: '', result: 4 })
    }
  }
}

function treeOf(moves: string, fen: string): SavedTree {
  // Each node begins with a space, since they are joined without one. The first move gets id 1 and
  // parent 0, the second id 2 and parent 1, so they form one line without variations.
  const nodes = moves.split(' ').map((move, ply) => ` ${toDigitMove(move)} ${ply + 1} ${ply} ${ply}`)
  return readTree(fen, nodes.join(''), '[]')
}
