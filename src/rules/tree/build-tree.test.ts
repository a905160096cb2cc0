/*
 * Turns saved moves and notes into node trees and checks the links, positions, scores and notes
 * that result. Malformed records must be dropped or left unattached without spoiling the others.
 * Saving and reading are also chained, since ids and notes have to come back unchanged.
 */
import { describe, expect, it } from 'vitest'
import { startBoardFen } from '../fen'
import { formatPosition, startFen, startPosition } from '../position'
import { buildLinearTree, buildTreeFromServerMoves, parseNodeNotes, readSavedTree } from './build-tree'
import { buildSaveChessPayload } from './save-payload'
import type { TreeNode } from './tree-node'

const afterCannon = startBoardFen.replace('1C5C1', '1C2C4')

function links(nodes: TreeNode[]): string {
  return nodes.map(({ id, child, indexOnBranch }) => `${id}@${indexOnBranch}>${child.join()}`).join(' ')
}

function linksOf(moves: unknown): string {
  return links(buildTreeFromServerMoves(moves, [], startPosition))
}

describe('buildTreeFromServerMoves', () => {
  // Links are made in reading order. An id skipped by the record gets an empty placeholder, so
  // that ids stay list indexes, and a child read before its parent stays unattached. For a
  // repeated id only the last entry counts: node 1 ends up under 2, not under the root.
  it.each([
    ['a text, the last group cut off', '7747 1 0 0 7062 2 1 1 1 2 3', '0@0>1 1@1>2 2@2>'],
    ['records', [{ step: 7747, id: '1', perid: 0 }, { step: 'b9c7', id: 2, pater: 1, index: 9 }, null], '0@0>1 1@1>2 2@2>'],
    ['a parent below the root', '7747 1 -1 0', '0@0>1 1@1>'],
    ['a gap', '7747 1 0 0 7062 3 1 1', '0@0>1 1@1>3 2@0> 3@2>'],
    ['a child before its parent', '7062 2 1 1 7747 1 0 0', '0@0>1 1@1> 2@0>'],
    ['a repeated id', '7747 1 0 0 7062 2 0 0 7747 1 2 0 7747 1 2 0', '0@0>2 1@2> 2@1>1'],
    ['a node below itself', '7747 1 0 0 7062 1 1 0', '0@0> 1@0>'],
    ['ids that are none', '7747 0 0 0 7747 1.5 0 0 7747 40001 0 0 7747 1e9 0 0 7747 x 0 0', '0@0>'],
    ['nothing', undefined, '0@0>'],
  ])('reads %s', (_, moves, tree) => {
    expect(linksOf(moves)).toBe(tree)
  })

  it('reads what was saved, however often', () => {
    let payload = { moves: ' 7747 1 0 0 7062 2 1 1 7967 4 2 2 1927 5 2 2', newnotes: '[{"id":0,"note":"开局"},{"id":4,"note":"a \\"b\\""}]' }
    // Keeps the first payload for comparison; the loop replaces `payload` and doesn't alter it.
    // The gap at id 3 has to survive, or the note on 4 would lose its node.
    const [before] = [payload]
    for (let i = 0; i < 3; i += 1) {
      const nodes = readSavedTree({ fen: '', moves: payload.moves, notes: payload.newnotes })
      payload = buildSaveChessPayload({ nodes, start: nodes[0].position })
    }
    expect(payload).toEqual({ ...before, source: 'create', fen: startFen, chessid: '' })
  })
})

it('gives each position of a tree to the piece that moved, and passes over what can’t be played', () => {
  // The text gives black the turn, but the first move is a red cannon's, so the root becomes
  // red's. `4445` starts on an empty point and only passes the turn. `919` is played as `0919`,
  // rook onto knight.
  const nodes = readSavedTree({ fen: `${startBoardFen} b`, moves: '7747 1 0 0 4445 2 1 1 919 3 0 0', notes: [] })
  expect(nodes.map(({ position }) => formatPosition(position))).toEqual([
    startFen, `${afterCannon} b`, `${afterCannon} w`, `${startBoardFen.replace(/RN/, '1R')} b`,
  ])
})

it('builds a single line with its scores', () => {
  const nodes = buildLinearTree(['h2e2', 'h9g7'], startPosition, [12, null, -3])
  expect(links(nodes)).toBe('0@0>1 1@1>2 2@2>')
  expect(nodes.map(({ pater, step, score }) => [pater, step, score])).toEqual([[-1, '', 12], [0, 'h2e2', null], [1, 'h9g7', -3]])
})

it('reads notes in every form', () => {
  const notes = [{ id: 1, note: 'x' }, { id: 3, note: '' }]
  // In the record form the null note becomes empty text, and the key that is no number is dropped.
  for (const form of [notes, JSON.stringify(notes), { 1: 'x', 3: null, other: 'y' }, [...notes, 'z', { note: 'no id' }]]) {
    expect(parseNodeNotes(form)).toEqual(notes)
  }
  for (const form of [undefined, '', '[broken', 7]) expect(parseNodeNotes(form)).toEqual([])
})
