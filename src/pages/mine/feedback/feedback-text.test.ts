/*
 * Checks the text of a wish and the line of facts added to feedback. An error is reported first,
 * so that the added line has one to show; then the line is taken off again.
 */
import { expect, it } from 'vitest'
import { reportError } from '@/utils/usage/report-error'
import { wishText, withDiagnostics, withoutDiagnostics } from './feedback-text'

it.each([
  [{ title: '换色', pain: ' ', idea: '' }, ''],
  [{ title: '', pain: '', idea: ' 多几种 ' }, '我的想法：多几种'],
  [{ title: '换色', pain: '看不清', idea: '多几种' }, '【换色】\n目前痛点：看不清\n我的想法：多几种'],
])('writes the wish %j', (wish, text) => {
  expect(wishText(wish)).toBe(text)
})

it('adds what helps to find a fault, and shows its writer only his own words', async () => {
  reportError('app', new Error(`<b>"${'长'.repeat(400)}"`))
  // The user's second line starts with the same dashes as the added one and must survive the
  // removal.
  const sent = await withDiagnostics('第一行\n—— 第二行')
  const line = sent.split('\n').at(-1) ?? ''
  expect(line).toMatch(/^—— Zanqo象棋 \| v1\.0\.0 \| .*err\[app\]b长+@\d\d:\d\d$/)
  // The facts are cut at 180 characters and the lead before them takes 13, so the line stays below
  // 200.
  expect([line.length < 200, withoutDiagnostics(sent), withoutDiagnostics('旧的')]).toEqual([true, '第一行\n—— 第二行', '旧的'])
})
