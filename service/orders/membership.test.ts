/*
 * Reads the memberships of user 1003 through several answers of a running service and expects them
 * to agree while the AI membership runs, after it has lapsed and once it is given again. Time
 * moves by /dev/clock and gifts come by /dev/give, so the steps build on each other and can't be
 * reordered. Memberships of courses are checked last.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { MemberCard } from '@/core/protocol/members'
import type { AiMembershipOffer } from '@/core/protocol/shop'
import type { AppData } from '@/core/protocol/start'
import type { SelfSummary } from '@/core/protocol/wallet'
import { startService } from '../testing/start'

it('says the same of a membership wherever it is asked, until it ends', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  const flags = async () => {
    const { data: profile } = await client.request<MemberCard>('game.gameHandler.getMemberAllInfo', { infoUid: 1003, op: 'init' })
    const { data: self } = await client.api<SelfSummary>('do=self&op=init')
    const { data: app } = await client.api<AppData>('do=data&op=init')
    const { data: offer } = await client.api<AiMembershipOffer>('do=vip&op=qvx_init')
    return [profile.isQvxVip, self.qvx_vip, self.memberinfo.isQvxVip, app.qvxVip, offer.level.membervip?.validity ? 1 : 0]
  }
  await client.enterAs(1003)
  expect(await flags()).toEqual([1, 1, 1, 1, 1])
  await client.fetch('/dev/clock', { ms: 86_400_000 })
  const { data: offer } = await client.api<AiMembershipOffer>('do=vip&op=qvx_init')
  // The second day has begun, so use_time is 1 + 1 = 2, and 2 days are left.
  expect(offer.level.membervip).toMatchObject({ use_time: 2, remain_time: '剩余 2 天' })
  await client.fetch('/dev/clock', { ms: 2 * 86_400_000 })
  expect(await flags()).toEqual([0, 0, 0, 0, 0])
  // A gift of 0 days means for ever: the operation hands extend a -1 for it.
  await client.fetch('/dev/give', { uid: 1003, aiMembership: 0 })
  expect(await flags()).toEqual([1, 1, 1, 1, 1])

  const courseFlags = async () => {
    const { data: profile } = await client.request<MemberCard>('game.gameHandler.getMemberAllInfo', { infoUid: 1003, op: 'init' })
    return [profile.isVip, (await client.api<SelfSummary>('do=self&op=init')).data.vip]
  }
  // The AI membership that was just given for ever must not count as one of courses.
  expect(await courseFlags()).toEqual([0, 0])
  await client.fetch('/dev/give', { uid: 1003, courseMembership: 22 })
  expect(await courseFlags()).toEqual([1, 1])
})
