/*
 * Writes handoffs to storage and takes them back, looking at the stored text in between. One case
 * covers full payloads and the defaults filled in for absent fields, the other covers payloads
 * that no page could use.
 */
import { expect, it } from 'vitest'
import { readItem, writeItem } from '@/kit/storage'
import { handoffToAnalyse, handoffToReport, takeHandoff, writeHandoff } from './handoff'

it('gives a page what the one before it wrote, once', () => {
  handoffToAnalyse({ fen: '9/9 b' })
  expect(JSON.parse(String(readItem('analyseHandoff')))).toEqual({ fen: '9/9 b', flip: false, practice: null, game: null })
  expect(takeHandoff('analyseHandoff')).toEqual({ fen: '9/9 b', flip: false, practice: null, game: null })
  expect(takeHandoff('analyseHandoff')).toBeNull()
  handoffToReport({ kind: 'local', moves: ['h2e2'], mySide: 'black' })
  expect(takeHandoff('reportHandoff')).toMatchObject({ kind: 'local', moves: ['h2e2'], mySide: 'black', initialFen: '', result: 0 })
  writeHandoff('guideHandoff', { playData: { moves: [1] }, flip: true })
  expect(takeHandoff('guideHandoff')).toEqual({ playData: { moves: [1] }, flip: true })
})

// Broken JSON, a bare number, a local game without moves, a `chessid` kind without its number and
// an unknown kind are each read as null, and taking them still empties the slot.
it.each(['{"kind":', '5', '{"kind":"local"}', '{"kind":"chessid"}', '{"kind":"other","moves":[]}'])('takes %s for none', (value) => {
  writeItem('reportHandoff', value)
  expect(takeHandoff('reportHandoff')).toBeNull()
  expect(readItem('reportHandoff')).toBeUndefined()
})
