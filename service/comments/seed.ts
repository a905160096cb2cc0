/*
 * Fills one shared chess record with comments, a thread of answers and likes, through the same
 * service calls that users' requests reach. It does nothing unless both the record and the crowd's
 * accounts exist.
 */
import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import type { Service } from '../service'

const talk = [
  '这盘的次序很讲究，先平炮再兑车，黑方没有喘息的机会', '第六回合车进骑河线值得多看几遍', '屏风马这边能不能先补士？', '平炮兑车之后红方先手明显吗？',
  '收藏了，周末慢慢摆', '讲解要是再细一点就更好了', '我用这个变例赢过一盘', '黑方改走横车会怎样？', '新手看得有点吃力，但很有收获', '经典布局，百看不厌', '感谢分享',
]
const answers = ['可以，不过中卒会弱一些', '补士太慢，红车已经到骑河线了', '谢谢两位，我再拆一拆']

const hour = 3600

/** More than a page of talk about a record that 1001 has shared, one comment with a thread. */
export function seedComments({ accounts, clock, comments, notices, ownRecords, playedGames }: Service): void {
  const [record] = ownRecords.page(1001, { limit: 1, offset: 4 }, '')
  if (!record?.id || !accounts.find(crowd.first)) return
  playedGames.share(record.id, 1001)
  const now = seconds(clock)
  const [kind, ref] = ['chess', record.id] as const
  for (const [index, content] of talk.entries()) {
    // The first two comments come from 1002 and 1003, the rest from accounts spread over the crowd
    // in strides of 17.
    const uid = index < 2 ? 1002 + index : crowd.first + ((index * 17) % crowd.size)
    comments.add(uid, { kind, ref, thread: 0, answers: 0 }, { content, picture: '' }, now - (talk.length - index) * 5 * hour)
  }
  const all = comments.page(1001, { kind, ref }, { limit: talk.length, offset: 0 })
  const question = all.find(({ content }) => content === talk[2])
  if (!question) return
  for (const [index, content] of answers.entries()) {
    // Speakers are 1001, 1003 and whoever asked. The answers lie 3, 2 and 1 hours back, after the
    // latest comment at 5.
    comments.add([1001, 1003, question.uid][index] ?? 1001, { kind, ref, thread: question.id, answers: 0 }, { content, picture: '' }, now - (3 - index) * hour)
  }
  for (const [index, comment] of all.entries()) {
    // Index 1 gets five likes, index 2 three.
    for (let fan = 0; fan < (index * 5) % 7; fan++) comments.toggleLike(crowd.first + 20 + fan, comment)
  }
  for (const channel of ['comment', 'prize'] as const) notices.readAll(1001, channel)
}
