import { createHmac } from 'node:crypto'
import { expect, it, onTestFinished } from 'vitest'
import type { CopperInfo } from '@/core/protocol/rows'
import { FakeEngine } from '../testing/fake-engine'
import { matched, Player, playOn } from '../testing/player'
import { startService } from '../testing/start'

const adKey = 'a key of the ad platform'

it('pays for the moves of rated games up to a day’s limit, and doubles a game once for a watched video', async () => {
  const service = await startService({ adKey }, { engine: () => new FakeEngine() })
  onTestFinished(() => service.close())
  const [red, black] = await matched(await Player.enter(service, 1003), await Player.enter(service, 1004))
  const member = [red, black].find(({ uid }) => uid === 1003)
  const purse = async ({ client }: Player) => (await client.api<CopperInfo>('do=copper&op=init')).data
  expect(await purse(red)).toMatchObject({ step_coin: 2, day_total_cap: 200, vip_multiple: 2, exchange_enabled: 0, balance: 0, ad: { status: 0 } })

  // 56 moves each: a member earns double, until the limit.
  const round = ['a0a1', 'a9a8', 'a1a2', 'a8a7', 'a2a0', 'a7a9']
  await playOn([red, black], Array.from({ length: 112 }, (_, ply) => round[ply % round.length]!))
  await red.ask('vote', { type: 3 })
  const { chessid, copper } = (await red.next('onMsg_gameEnd')).data.plenk_game_end_data
  expect({ [red.uid]: copper!.red, [black.uid]: copper!.black }).toEqual({
    1003: { gain: 200, multiple: 2, capped: 1 }, 1004: { gain: 112, multiple: 1, capped: 0 },
  })

  const report = (extra: string, userId = '1003', transId = 'a1', key = adKey) => {
    const sign = createHmac('sha256', key).update([userId, extra, transId].join('\n')).digest('hex')
    return service.client().fetch(`/ad/callback?${new URLSearchParams({ userId, extra, trans_id: transId, sign })}`)
  }
  expect(await report(`double:${chessid}`, '1003', 'a1', 'another key')).toMatchObject({ errno: 40300 })
  for (const extra of [`double:${chessid}`, `double:${chessid}`, 'double:999']) expect(await report(extra)).toMatchObject({ errno: 0 })
  expect(await purse(member!)).toMatchObject({ balance: 400, today_gain: 400 })
  for (const transId of ['b1', 'b1', 'b2', 'b3', 'b4', 'b5', 'b6']) await report('task:video', '1003', transId)
  expect(await purse(member!)).toMatchObject({ balance: 500 })
})
