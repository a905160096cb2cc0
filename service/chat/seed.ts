import { messageTypes, noticeChannels, type NoticeChannel } from '@/core/protocol/chat'
import { normalizeShareCard, serializeShareCard } from '@/core/protocol/share-card'
import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import { basicMates } from '../lessons/courses/basic-mates'
import type { Service } from '../service'

const talk = [
  '上午好，今天有空下一盘吗？', '有啊，九点以后都在', '那还是老规矩，用完读秒？', '行，你先手', '昨天那盘中炮对屏风马，我第十二步走软了',
  '我复盘看了，兵七进一更好', '难怪后来一直被动 😭', '下次我用顺炮，你小心', '放马过来 👊', '残局你还是比我强',
]

const news: Readonly<Record<NoticeChannel, readonly string[]>> = {
  system: ['欢迎来到棋友们中间', '您的棋力评测已更新', '您举报的内容已处理', '新版本改进了对局时钟', '本周日凌晨将短暂维护'],
  vsko: ['新课上线：中局弃子的时机', '残局闯关新增二百关', '本月排行榜已公布', '名家讲棋直播预告', '学棋心得征集开始'],
  plenk: ['秋季联赛报名开始', '棋社活动精选', '经典名局每日一题', '线下比赛观赛指南', '象棋文化知识问答'],
}

const minute = 60
const day = 24 * 60 * minute

/** Enough talk for more than two pages, notices in every channel, and something unread in each but the last. */
export function seedChat({ accounts, clock, notices, privateChats }: Service): void {
  if (![1001, 1002, 1003].every((uid) => accounts.find(uid))) return
  const now = seconds(clock)
  for (let index = 0; index < 39; index++) {
    const [from, to] = index % 2 === 0 ? [1002, 1001] : [1001, 1002]
    // Ten at a time, every other day.
    const at = now - (4 - Math.floor(index / 10)) * 2 * day + (index % 10) * minute
    privateChats.send(from, to, { type: messageTypes.text, content: talk[index % talk.length]! }, at)
  }
  privateChats.readAll(1001, 1002)
  const card = normalizeShareCard({ kind: 'user', id: 1003, title: accounts.get(1003).nickname, desc: 'uid 1003' })
  privateChats.send(1002, 1001, { type: messageTypes.card, content: serializeShareCard(card) }, now - day)
  privateChats.send(1003, 1001, { type: messageTypes.text, content: '周末的棋社活动你来吗？' }, now - 30 * minute)
  for (const channel of noticeChannels) {
    for (const [index, title] of news[channel].entries()) {
      notices.tell(1001, channel, { title, content: `${title}，详情请在应用内查看。` }, now - (5 - index) * 3 * day)
    }
  }
  notices.readAll(1001, 'plenk')
}

/** By three of those who learn it. */
const courseTalk = [
  [0, '大家好，刚看完第一节，双车错原来这么简单'], [1, '欢迎欢迎，我上周开始的'], [2, '我也是新来的 👋'],
  [0, '想问一下，为什么第一步不直接沉车将军？'], [1, '老师说要先封线，不然将会走上来'], [0, '哦对，摆了一遍明白了，谢谢'],
  [2, '马后炮那节我看了三遍'], [1, '记住马和将中间隔一格就行'], [2, '我总把炮放错边 😂'], [0, '课后那道黑先的题你们做出来了吗？'],
  [1, '做出来了，先跳马将军'], [2, '我先平的炮，错了'], [1, '平炮太早，将就跑了'], [0, '果然，再来一遍'],
  [0, '昨晚用重炮赢了一盘，对面直接没话说'], [2, '厉害 👍'], [1, '重炮最爽的就是拆不掉炮架'], [2, '困毙算赢我是第一次知道'],
  [0, '我也是，以前一直以为是和棋'], [1, '那是国际象棋的规则'], [2, '学完这门接着看哪门好？'], [1, '我准备看两步杀、三步杀的那门'], [0, '同去，有空一起做题'], [2, '好，周末约棋'],
] as const

/** In the group of the first course: more than one page. */
export function seedGroupTalk({ accounts, clock, groupChats }: Service): void {
  if (!accounts.find(crowd.first)) return
  const first = seconds(clock) - 3 * day
  for (const [index, [who, content]] of courseTalk.entries()) {
    const at = first + Math.floor(index / 10) * day + (index % 10) * minute
    groupChats.send(crowd.first + who, { type: 'lesson', channel: basicMates.id }, { type: messageTypes.text, content }, at)
  }
}
