/*
 * Checks what happens to a raw tree on its way to the pages: like variations are merged,
 * unplayable moves and those over the limit are dropped and counted, boards without exactly one
 * general each are refused, and the rest is numbered for browsing.
 */
import { expect, it } from 'vitest'
import { parseFenBoard } from '@/rules/fen'
import { formatPosition, startPosition } from '@/rules/position'
import { emptyRecordHeader, type RecordNode } from './game-record'
import { assertBothGenerals, countRecordNodes, recordToTreeNodes, sanitizeRecordTree } from './record-tree'
import { outlineOf } from './testing/record-files'

function node(step: string, note: string, ...children: RecordNode[]): RecordNode {
  return { step, note, children }
}

const toAndFro = ['0908', '0001', '0809', '0100']

/**
 * Built from the last move to the first, so that thousands of moves need no recursion.
 */
function longLine(length: number): RecordNode {
  let children: RecordNode[] = []
  for (let i = length - 1; i >= 0; i -= 1) children = [{ step: toAndFro[i % 4], note: '', children }]
  return children[0]
}

it('keeps the first line first when variations begin alike', () => {
  const root = node('', ' 开局 ',
    node('7747', 'a', node('7062', '')),
    node('7747', 'b ', node('1022', ''), node('7062', 'c')),
    node('7747', 'b'),
    node('1747', ''))
  // The three 7747 become one node with their notes joined. 7062 stays first, as the first 7747
  // brought it, although the second one lists 1022 before it.
  expect(outlineOf(sanitizeRecordTree(startPosition, root).root)).toBe('{开局} (7747{a\nb\nb} (7062{c} | 1022) | 1747)')
})

it('drops a move that cannot be played with all that follows it', () => {
  const root = node('', '',
    node('7747', '', node('7747', '', node('7062', '')), node('7062', '')),
    node('7062', ''),
    node('', ''))
  const { root: kept, dropped } = sanitizeRecordTree(startPosition, root)
  // Four are dropped: the second 7747 with its child, 7062 as Black's move at the start, and the
  // empty step.
  expect([outlineOf(kept), dropped]).toEqual(['7747 7062', 4])
})

it('keeps the main line of a tree that is too large', () => {
  const variation = node('7747', '', node('7062', '', longLine(30)))
  const { root: kept, dropped } = sanitizeRecordTree(startPosition, node('', '', longLine(19_990), variation))
  // The variation has 32 moves. The limit of 20,000 leaves it 10 beside the main line's 19,990, so
  // 22 are dropped.
  expect(kept.children.map(countRecordNodes)).toEqual([19_990, 10])
  expect(dropped).toBe(22)
})

// Two red generals are refused with the same message as a missing one.
it.each([
  ['9/9/9/9/9/9/9/9/9/9', '该棋谱只有文字说明，没有棋局'],
  ['4k4/9/9/9/9/9/9/9/9/4KK3', '棋谱局面不完整（缺少帅或将），无法导入'],
  ['4k4/9/9/9/9/9/9/9/9/9', '棋谱局面不完整（缺少帅或将），无法导入'],
])('refuses the position %s', (boardPart, message) => {
  expect(() => assertBothGenerals(parseFenBoard(boardPart))).toThrow(message)
})

it('hands the tree on with ids, depths and positions', () => {
  const root = node('', '开局', node('7747', '', node('7062', 'x')), node('1747', ''))
  const nodes = recordToTreeNodes({ ...emptyRecordHeader(), format: 'pgn', start: startPosition, root, dropped: 0 })
  // Children of one parent are numbered together, so 1747 gets id 2 before the reply to 7747 gets
  // 3.
  expect(nodes.map(({ id, pater, child, step, note, indexOnBranch }) => [id, pater, child.join(), step, note, indexOnBranch])).toEqual([
    [0, -1, '1,2', '', '开局', 0],
    [1, 0, '3', '7747', '', 1],
    [2, 0, '', '1747', '', 1],
    [3, 1, '', '7062', 'x', 2],
  ])
  expect(formatPosition(nodes[3].position)).toBe('rnbakab1r/9/1c4nc1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w')
})
