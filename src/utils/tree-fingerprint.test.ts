/*
 * Checks that the fingerprint stays equal when only a move's notation or a field it leaves out
 * differs, and changes with deletion, branch index or children.
 */
import { expect, it } from 'vitest'
import { startFen, startPosition } from '@/rules/position'
import { createTreeNode } from '@/rules/tree/tree-node'
import { treeFingerprint } from './tree-fingerprint'

it('changes with the tree, not with the form of its moves', () => {
  const tree = (change: object = {}, step = 'h2e2') => [
    { ...createTreeNode({ position: startPosition }), child: [1, 2] },
    { ...createTreeNode({ id: 1, pater: 0, step, position: startPosition }), ...change },
    null,
  ]
  const print = treeFingerprint(startPosition, tree())
  // A slot reads index, id, pater, move, indexOnBranch, deleted as 0 or 1, child; an empty slot
  // keeps its index beside null.
  expect(print).toBe(`["${startFen}",[[0,0,-1,"",0,0,[1,2]],[1,1,0,"7747",0,0,[]],[2,null]]]`)
  expect(treeFingerprint(startPosition, tree({ note: 'n', deleted: false }, '7747'))).toBe(print)
  const others = [{ deleted: true }, { indexOnBranch: 1 }, { child: [2] }].map((change) => treeFingerprint(startPosition, tree(change)))
  expect(new Set([print, ...others]).size).toBe(4)
})
