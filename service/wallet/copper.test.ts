/*
 * Plays whole days of copper earning and spending against a started service and checks the sums
 * through its public operations. The first test takes one pair through a rated game, the daily
 * tasks and signed ad callbacks, with every step adding to the same day's total, so the order of
 * steps matters to the numbers. The second spends given coins and watches the day's exchange
 * limit.
 */
import { createHmac } from 'node:crypto'
import { expect, it, onTestFinished } from 'vitest'
import type { CopperInfo, CopperTask, SelfSummary } from '@/core/protocol/wallet'
import { FakeEngine } from '../testing/fake-engine'
import { matched, Player, playOn } from '../testing/player'
import { startService } from '../testing/start'

const adKey = 'a key of the ad platform'

it('pays for moves, tasks and videos of a day up to one limit, each once', async () => {
  const service = await startService({ adKey, adUnit: 'unit-1' }, { engine: () => new FakeEngine() })
  onTestFinished(() => service.close())
  const [red, black] = await matched(await Player.enter(service, 1003), await Player.enter(service, 1004))
  // Matching decides the colours, so the two are told apart by uid.
  const [member, guest] = red.uid === 1003 ? [red, black] : [black, red]
  const purse = async () => (await guest.client.api<CopperInfo>('do=copper&op=init')).data
  const tasks = async () => (await guest.client.api<{ tasks: CopperTask[] }>('do=copper&op=taskList')).data.tasks.map(({ key, progress, status }) => [key, progress, status])
  const claim = (key: string) => guest.client.api('do=copper&op=taskClaim', { key })
  expect(await purse()).toMatchObject({ step_coin: 2, day_total_cap: 200, vip_multiple: 2, balance: 0, ad: { status: 1, adpid: 'unit-1' } })
  expect(await claim('moves')).toMatchObject({ errno: 40000 })

  // 56 moves each: a member earns double, until the limit.
  const round = ['a0a1', 'a9a8', 'a1a2', 'a8a7', 'a2a0', 'a7a9']
  // A pawn between them, or the rounds would count as repetitions.
  const moves = [...'acegi'].flatMap((file) => [...round, ...round, ...round, `${file}3${file}4`, `${file}6${file}5`])
  // Five files of 20 plies and two last rounds of 6 make 112 plies, 56 for each side. The guest
  // gets 56 × 2 = 112; the member's 56 × 2 × 2 = 224 is cut to 200.
  await playOn([red, black], [...moves, ...round, ...round])
  await member.ask('vote', { type: 3 })
  const { chessid, copper } = (await red.next('onMsg_gameEnd')).data.plenk_game_end_data
  expect({ [red.uid]: copper!.red, [black.uid]: copper!.black }).toEqual({
    1003: { gain: 200, multiple: 2, capped: 1 }, 1004: { gain: 112, multiple: 1, capped: 0 },
  })

  // Progress stops at the goal: 56 moves show as 50.
  expect(await tasks()).toEqual([['moves', 50, 1], ['wins', 1, 1], ['video', 0, 0], ['games', 1, 0]])
  expect([await claim('moves'), await claim('moves')]).toMatchObject([{ errno: 0, message: '已领取 20 文' }, { errno: 40000 }])

  // The signature covers user, extra and transaction id in this order, joined by line breaks;
  // another order gives another digest.
  const report = (extra: string, transId = 'a1', key = adKey) => {
    const sign = createHmac('sha256', key).update(['1004', extra, transId].join('\n')).digest('hex')
    return service.client().fetch(`/ad/callback?${new URLSearchParams({ userId: '1004', extra, trans_id: transId, sign })}`)
  }
  expect(await report('task:video', 'a1', 'another key')).toMatchObject({ errno: 40300 })
  // Only the first b1 pays: 112 + 20 for the moves task + 20 for the video = 152.
  for (const transId of ['b1', 'b1', 'b2']) await report('task:video', transId)
  expect(await purse(), 'the second one came too soon').toMatchObject({ today_gain: 152 })
  // Just 48 still fit under 200. The repeated and the unknown game are answered without an error
  // too, but add nothing.
  for (const extra of [`double:${chessid}`, `double:${chessid}`, 'double:999']) expect(await report(extra)).toMatchObject({ errno: 0 })
  expect(await purse()).toMatchObject({ balance: 200, today_gain: 200 })
  expect((await tasks())[1]).toEqual(['video', 1, 2])
})

it('exchanges coins for balance once for each attempt, and no more than a day allows', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.signInAs(1004)
  await client.fetch('/dev/give', { uid: 1004, copper: 1700 })
  const exchange = (tier: number, attempt: string) => client.api('do=copper&op=exchange', { tier: String(tier), attempt })
  const taps = await Promise.all([exchange(1, 'a'), exchange(1, 'a'), exchange(1, 'a')])
  expect(taps).toEqual(taps.map(() => ({ errno: 0, message: '兑换成功，到账 5 棋币', data: null })))
  // Tier 0 would bring 10 while 5 are left. The refusal doesn't use up attempt b, which succeeds
  // with a smaller tier next.
  expect(await exchange(0, 'b')).toMatchObject({ errno: 40000, message: '今日还可兑换 5 棋币' })
  expect(await exchange(1, 'b')).toMatchObject({ errno: 0 })
  expect(await exchange(2, 'c')).toMatchObject({ errno: 40000 })
  const { centerList, memberinfo } = (await client.api<SelfSummary>('do=self&op=init')).data
  // Two exchanges of 500 coins leave 700 of 1700.
  expect([centerList[0]?.content[0]?.num, memberinfo.credit3]).toEqual([10, 700])
})
