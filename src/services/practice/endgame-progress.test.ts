/*
 * Runs the sync against a fake service, with the real storage behind it and a sign-in that just
 * writes the user info. Storage is emptied before each test and user 7 signs in, so a test starts
 * with no progress on the device. Series names live in module state that this reset doesn't touch.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { itemKeys, removeItem, writeItem } from '@/kit/storage'
import { seriesDisplay } from './endgame-names'
import { reportEndgamePass, storedPassedForUser, storeEndgameProgress, syncEndgameProgress } from './endgame-progress'

const signIn = (uid: number) => writeItem('userinfo', { uid })
const answer = (data: unknown) => ({ errno: 0, message: '', data })

/** A service that has counted so far; `limit` is where it stops taking levels. */
function service(passed: number, { limit = 5000, series = undefined as unknown } = {}) {
  const reports: number[] = []
  const callApiAsUser = vi.fn()
  callApiAsUser.mockImplementation(async (_controller: string, op: string, { num = 0 }: { num?: number } = {}) => {
    if (op === 'endgame_progress') return answer({ passed, series })
    reports.push(num)
    // Takes just the next level in order; for another number the answer repeats the old count,
    // which the caller reads as a refusal.
    if (num === passed + 1 && num <= limit) passed = num
    return answer({ passed })
  })
  return { api: { callApiAsUser }, callApiAsUser, reports }
}

beforeEach(() => {
  for (const key of itemKeys()) removeItem(key)
  signIn(7)
})

it('tells the service levels that were passed without it, some at a time', async () => {
  storeEndgameProgress(50)
  const { api, reports } = service(10)
  expect(await syncEndgameProgress(api)).toEqual({ passed: 50, fromCache: false })
  // One sync sends at most 20 reports, here 11 to 30, yet answers 50 because nothing was refused.
  // The second sync sends 31 to 50.
  expect([reports.at(0), reports.length]).toEqual([11, 20])
  await syncEndgameProgress(api)
  expect([reports.at(-1), storedPassedForUser()]).toEqual([50, 50])
})

it('gives up what the service refuses, and nothing that only got lost', async () => {
  storeEndgameProgress(30)
  const strict = service(10, { limit: 12 })
  // Level 13 is answered with 12, no progress, so the device's 30 falls to 12.
  expect(await syncEndgameProgress(strict.api)).toEqual({ passed: 12, fromCache: false })

  storeEndgameProgress(30)
  const shaky = service(10)
  // The first answer serves the progress query, the error hits the report of level 11. A lost
  // report ends the sending without lowering the 30.
  shaky.callApiAsUser.mockResolvedValueOnce(answer({ passed: 10 })).mockRejectedValueOnce(new Error('offline'))
  expect((await syncEndgameProgress(shaky.api)).passed).toBe(30)
  expect(await reportEndgamePass(shaky.api, 11)).toBe(11)
  expect(storedPassedForUser()).toBe(30)
})

it('keeps what an account has reached while another one uses the phone', async () => {
  storeEndgameProgress(3)
  signIn(8)
  expect(storedPassedForUser()).toBe(0)
  // Storing 5 for user 8 first moves the 3 of user 7 to a key of its own, where the next sign-in
  // finds it.
  await syncEndgameProgress(service(5).api)
  signIn(7)
  const { api, reports } = service(0)
  expect([await syncEndgameProgress(api), reports]).toEqual([{ passed: 3, fromCache: false }, [1, 2, 3]])
  // With nobody signed in, the record written last is read, which is user 7's.
  removeItem('userinfo')
  expect(storedPassedForUser()).toBe(3)
  signIn(8)
  expect(storedPassedForUser()).toBe(5)
})

it('leaves an answer alone that comes after another user has signed in', async () => {
  storeEndgameProgress(3)
  const { api, callApiAsUser } = service(0)
  callApiAsUser.mockImplementationOnce(async () => {
    // The user changes while the request is under way, so the 9 is dropped and user 8's own count
    // is answered.
    signIn(8)
    return answer({ passed: 9 })
  })
  expect(await syncEndgameProgress(api)).toEqual({ passed: 0, fromCache: true })
  expect(storedPassedForUser()).toBe(0)
})

it('shows the names that the service gives to series', async () => {
  // The name is trimmed and the empty dynasty falls back to the built-in one; 30 is no known
  // series, so its row is skipped.
  const series = [{ id: 3, name: ' 商汤 ', dynasty: '' }, { id: 30, name: '无' }]
  await syncEndgameProgress(service(0, { series }).api)
  expect([seriesDisplay(3), seriesDisplay(30)]).toEqual([{ name: '商汤', dynasty: '商' }, { name: '', dynasty: '' }])
})
