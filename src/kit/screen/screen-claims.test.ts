import { beforeEach, expect, it } from 'vitest'
import { ScreenClaims } from './screen-claims'

const [room, analysis] = [{}, {}]
let told: boolean[]
let refuse: boolean
let claims: ScreenClaims

beforeEach(() => {
  told = []
  refuse = false
  claims = new ScreenClaims(async (on) => {
    told.push(on)
    if (refuse) throw new Error('refused')
  })
})

const settled = () => new Promise((resolve) => setTimeout(resolve))

it('tells the platform the outcome of each run, and only a change', async () => {
  claims.acquire(room)
  claims.release(room)
  await settled()
  // Nothing was applied before, so even an unclaimed screen is told once.
  expect(told).toEqual([false])
  claims.acquire(room)
  await settled()
  claims.release(room)
  claims.acquire(analysis)
  claims.acquire(analysis)
  await settled()
  claims.release(room)
  await settled()
  expect(told).toEqual([false, true])
  claims.release(analysis)
  await settled()
  expect(told).toEqual([false, true, false])
})

it('asks again after a refusal', async () => {
  refuse = true
  claims.acquire(room)
  await settled()
  // The outcome is still true, but the refusal cleared what was applied, so it is told again.
  claims.acquire(analysis)
  await settled()
  expect(told).toEqual([true, true])
})
