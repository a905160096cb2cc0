/*
 * Checks the reading of line texts and records, the choice of a line by uid, and the choice made
 * by a server's answer, mostly by writing the result back as text.
 */
import { expect, it } from 'vitest'
import { parseHostPortList, parseLineList, pickLineForUid, selectWsServers, userLineFirst, writeHostPortList } from './server-lines'

const lines = parseHostPortList('a:1, b:2 ,c:3')
const chosen = (servers: unknown, web = false) =>
  writeHostPortList(selectWsServers({ errno: 0, data: { servers } }, lines, web))

// The last colon separates the port, so an IPv6 host keeps its own.
it.each([
  [' a:1 ,b:x, c:3 ,:4,d', 'a:1,c:3'],
  ['[::1]:8787', '[::1]:8787'],
  [null, ''],
])('reads the lines in %j', (text, expected) => {
  expect(writeHostPortList(parseHostPortList(text))).toBe(expected)
})

// Fewer than three ports don't count, and a fourth is cut off.
it.each([
  [{ port: 5000 }, 'h:5000,h:5000,h:5000'],
  [{ port: 5000, qlcpPorts: '1,2' }, 'h:5000,h:5000,h:5000'],
  [{ port: '5000', qlcpPorts: '1,2,3,4' }, 'h:1,h:2,h:3'],
  [{ port: 5000, qlcpTriple: 'a:1' }, 'a:1'],
  [{}, ''],
])('takes the candidates of %j', (record, expected) => {
  expect(writeHostPortList(parseLineList(record, 'h'))).toBe(expected)
})

it('gives a user the same line every time', () => {
  // 7 % 3 is 1, hence "b"; what gives no index from 0 up takes the first line.
  expect([7, '7', null, -1, 'x'].map((uid) => pickLineForUid(lines, uid)?.host)).toEqual(['b', 'b', 'a', 'a', 'a'])
  expect(userLineFirst(lines, 5).map(({ host }) => host)).toEqual(['c', 'a', 'b'])
  expect(pickLineForUid([], 7)).toBeNull()
})

it('follows the server’s choice', () => {
  const both = { web: 'w:1', qlcp: 'q:1,q:2' }
  expect([chosen(both, true), chosen(both), chosen({ web: '', qlcp: 'q:1' }, true)]).toEqual(['w:1', 'q:1,q:2', 'q:1'])
  // Indexes are floored and clamped: 5 becomes 2, -1 becomes 0.
  expect([5, '-1', 1.5, 'x', null].map((servers) => chosen(servers))).toEqual(['c:3', 'a:1', 'b:2', '', ''])
  // With no known lines, index 0 picks from the answer's own rows; the one without a port is
  // dropped.
  const rows = { data: { servers: 0, ws_servers: [{ ip: ' r ', p: '6' }, { host: 's' }] } }
  expect(selectWsServers(rows, [], false)).toEqual([{ host: 'r', port: 6 }])
})
