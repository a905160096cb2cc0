/*
 * Feeds normalizeResult the forms that an answer may arrive in and pins the record, or the failure
 * message, that comes out.
 */
import { describe, expect, it, vi } from 'vitest'
import { localFailureErrno } from './errno'
import { normalizeResult } from './normalize'

/**
 * Matches number and message only; the data that a failure carries stays unchecked.
 */
const fail = (message: string) => expect.objectContaining({ errno: localFailureErrno, message })
/**
 * Wraps a record in so many gates: nested(1) is { code: 200, body: { errno: 0 } }. Eight are still
 * read, a ninth exceeds the depth.
 */
const nested = (layers: number): unknown => (layers === 0 ? { errno: 0 } : { code: 200, body: nested(layers - 1) })

describe('normalizeResult', () => {
  // The empty list ends in a warning, which would otherwise show up in the test output.
  vi.spyOn(console, 'warn').mockImplementation(() => {})

  it.each<[string, unknown, unknown]>([
    ['a JSON text', '{"errno":0,"data":[1]}', { errno: 0, data: [1] }],
    ['an empty object', {}, { errno: 0, message: '', data: null }],
    ['an acknowledgement pair', [null, '{"errno":3,"message":"m"}'], { errno: 3, message: 'm' }],
    ['a gate around a record', { code: 0, data: { errno: 0 } }, { errno: 0 }],
    ['a record inside data', { data: { errno: '5', message: null } }, { errno: 5, message: '', data: { errno: '5', message: null } }],
    ['eight envelopes', nested(8), { errno: 0 }],
    ['nine envelopes', nested(9), fail('normalize depth exceeded')],
    ['nothing', null, fail('empty response')],
    ['a number', 7, fail('unexpected ack type: number')],
    ['a text', 'abc', fail('non-json string ack')],
    ['an unfinished list', '[1,2', fail('non-json string ack')],
    ['an empty list', [], fail('invalid response')],
    ['a gate without content', { code: 200 }, fail('ack ok but missing body')],
    ['a gate that refuses', { code: 500 }, fail('gate code 500')],
  ])('reads %s', (_name, value, expected) => {
    expect(normalizeResult(value)).toEqual(expected)
  })

  it('passes a whole record on as the same object', () => {
    // Has both errno and code, so this also pins that errno is looked for first; its errno stays
    // the text '0'.
    const record = { errno: '0', code: 200 }
    expect(normalizeResult(record)).toBe(record)
  })
})
