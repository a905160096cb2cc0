/*
 * Checks whose turn comes next among accounts behind one address.
 */
import { expect, it } from 'vitest'
import { Rota } from './rota'

it('gives old accounts their turn before a flood of new ones, and new ones theirs beside an old one', () => {
  const rota = new Rota<string>()
  const add = (account: number, thing = String(account)) => rota.add({ address: 'a', account }, thing)
  for (let account = 100; account < 160; account++) add(account)
  for (let turn = 0; turn < 6; turn++) rota.take()
  add(7)
  add(8)
  // Six turns are over, so the next go to 7 by age, to 106 for waiting longest, and to 8 by age.
  expect(Array.from({ length: 3 }, () => rota.take())).toEqual(expect.arrayContaining(['7', '8']))

  for (let turn = 0; turn < 240; turn++) {
    add(7, 'more')
    rota.take()
  }
  // Every fourth of the 240 turns goes to whoever has waited longest: 60, enough for the 53 that
  // were left.
  expect(rota.of({ address: 'a', account: 159 })).toEqual([])
})

it('takes what belongs to no account in the order in which it came, after the accounts', () => {
  const rota = new Rota<string>()
  for (const account of [-1, -2, 7]) rota.add({ address: 'a', account }, String(account))
  expect([rota.take(), rota.take(), rota.take()]).toEqual(['7', '-1', '-2'])
})
