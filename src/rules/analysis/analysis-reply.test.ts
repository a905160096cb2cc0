/*
 * Checks how replies are unwrapped, sorted by source, scored and matched to the request they
 * answer.
 */
import { expect, it } from 'vitest'
import {
  analysisReplySource, engineReplyScore, isReplyForInstance, isScoreValue, replyCurrentId, replySeqNo, unwrapAnalysisReply,
} from './analysis-reply'
import { newAnalysisRequestId } from './instance-id'

it('unwraps a reply', () => {
  const payload = { type: 2, result: [] }
  expect(unwrapAnalysisReply({ errno: 0, data: { data: payload } })).toBe(payload)
  expect(unwrapAnalysisReply({ data: [1] })).toEqual([1])
  // The errno counts at every depth, as text too, and even beside a result. Three envelopes are
  // the most that can be opened, so the payload inside four is not reached.
  for (const reply of [{ errno: 1, data: [] }, { data: { errno: '3', result: [] } }, { data: { data: { data: { data: payload } } } }, 'x', null]) {
    expect(unwrapAnalysisReply(reply)).toBeNull()
  }
})

it('knows the source of a reply and its score', () => {
  const replies = [[], { type: '0', score: 1 }, { type: 2 }, { type: 1, score: '-12' }, { score: '' }, { score: [5] }]
  expect(replies.map(analysisReplySource)).toEqual(['master', 'opening', 'ending', 'engine', 'engine', 'engine'])
  // The opening reply has a score of 1, but only engine replies give one.
  expect(replies.map(engineReplyScore)).toEqual([null, null, null, -12, null, null])
  // '1234' reads as a move of four digits, so it is no score.
  expect([5, '-35', '1234', 'h2e2', '', null, [1], 'x'].map(isScoreValue)).toEqual([true, true, false, false, false, false, false, false])
})

it('knows which request a reply answers', () => {
  const [instance, other] = [newAnalysisRequestId(), newAnalysisRequestId()]
  expect(instance).toMatch(/^an[\da-z]+-\d+$/)
  expect(other).not.toBe(instance)
  const reply = { params: { reqId: `${instance}.12`, currentId: '4' } }
  // The dot belongs to the compared prefix; without it, an id ending in -1 would also match one
  // ending in -12.
  expect([isReplyForInstance(reply, instance), isReplyForInstance(reply, other), isReplyForInstance(reply, '')]).toEqual([true, false, false])
  expect([replySeqNo(reply), replyCurrentId(reply)]).toEqual([12, 4])
  expect([replySeqNo({ params: { reqId: 'x' } }), replyCurrentId([])]).toEqual([null, null])
})
