/*
 * Checks which fields of a search form reach the query, and under which names.
 */
import { expect, it } from 'vitest'
import { buildRecordSearchQuery, type RecordSearchForm } from './record-search'

// The ids "5" and 5 are equal once converted, so a player is not matched against himself.
it.each<[RecordSearchForm, object]>([
  [{ keyword: ' ', player1: ' ', player1Side: 'red', beginTime: null, eventid: '', group: '' }, {}],
  [{ page: 3, keyword: ' 中炮 ', eventid: '7', group: '甲组' }, { page: 3, keyword: '中炮', eventid: 7, group: '甲组' }],
  [{ player1: 'A', player2: 'B' }, { name1: 'A', name2: 'B' }],
  [{ player1: 'A', player2: 'B', player1Side: 'red' }, { redName: 'A', blackName: 'B' }],
  [{ player1: 'A', player2: 'B', player1Side: 'black' }, { redName: 'B', blackName: 'A' }],
  [{ playerid: '5', vsPlayerid: 5 }, { playerid: 5 }],
  [{ playerid: 5, vsPlayerid: 6 }, { playerid: 5, vsPlayerid: 6 }],
  [{ vsPlayerid: 6 }, {}],
])('asks for %o with %o', (form, fields) => {
  // `toEqual` passes over undefined fields, so those left without a value count as absent.
  expect(buildRecordSearchQuery(form)).toEqual({ page: 1, psize: 20, status: 1, ...fields })
})
