/*
 * Checks the reward calls against canned replies, without a network. The cases cover answers that
 * mean the same in different forms, and figures that must be told apart from missing ones.
 */
import { expect, it, vi } from 'vitest'
import { createRewardApi } from './reward-api'

const answering = (errno: number, message = '', data: unknown = null) => createRewardApi({ callApi: vi.fn().mockResolvedValue({ errno, message, data }) })

it('knows that today’s sign-in stands, however the service says so', async () => {
  // The order of the answers is kept, so results line up with the replies: 10002 is known by its
  // number, -1 only by the words 已签 in its message.
  const answers = await Promise.all([answering(0), answering(10002, '今日已签到'), answering(-1, '您已签过'), answering(-1, '失败')].map((api) => api.submitSignIn()))
  expect(answers.map(({ ok, alreadySigned }) => [ok, alreadySigned])).toEqual([[true, false], [false, true], [false, true], [false, false]])
  const figures = { paiming: 3, qd_jifen: 6, qd_num: 2, qd_count_num: 9 }
  const expected = { place: 3, points: 6, streak: 2, days: 9 }
  expect(await answering(0, '', { todayinfo: figures }).fetchSignInInfo()).toMatchObject({ signedToday: true, ...expected })
  // An empty array is no sign-in for today, so the figures must come from the top level of the
  // data.
  expect(await answering(0, '', { todayinfo: [], ...figures }).fetchSignInInfo()).toMatchObject({ signedToday: false, ...expected })
})

it('reads the time of study from both kinds of answers, and has no rank where there is none', async () => {
  // The missing ranking reads as 0 and not null, because some time was studied today.
  const data = { today_duration: '30', total_ranking: 80 }
  expect(await answering(1, '', data).fetchStudyTime()).toMatchObject({ todayDuration: 30, totalRanking: 80, ranking: 0 })
  expect(await answering(0, '', { ...data, total_ranking_available: false }).fetchStudyTime()).toMatchObject({ totalRanking: null })
  await expect(answering(40000).fetchStudyTime()).rejects.toThrow('学习时长加载失败，请重试')
})
