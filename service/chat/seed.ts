/*
 * Fills a service with sample talk between two people, notices in every channel and a group
 * conversation. Everything goes through the service's own methods, with times in the past handed
 * along, so the usual checks and read marks apply. Messages are sent from the oldest to the
 * newest, because what is unread depends on the order of sending. Both functions do nothing when
 * the accounts they look for are missing.
 */
import { lessonLink } from '@/core/protocol/app-link'
import { messageTypes, noticeChannels, type NoticeChannel } from '@/core/protocol/chat'
import { normalizeShareCard, serializeShareCard } from '@/core/protocol/share-card'
import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import { basicMates } from '../lessons/courses/basic-mates'
import { middleGame } from '../lessons/courses/middle-game'
import { screenHorses } from '../lessons/courses/screen-horses'
import type { Service } from '../service'

/**
 * Even entries are said by 1002 and odd ones by 1001. The list starts again after ten, so its
 * length has to stay even, or the two would swap lines on every second round.
 */
const talk = [
  '上午好，今天有空下一盘吗？', '有啊，九点以后都在', '那还是老规矩，用完读秒？', '行，你先手', '昨天那盘中炮对屏风马，我第十二步走软了',
  '我复盘看了，兵七进一更好', '难怪后来一直被动 😭', '下次我用顺炮，你小心', '放马过来 😎', '残局你还是比我强',
]

/** Each says all that there is to know, or leads there. */
const news: Readonly<Record<NoticeChannel, readonly { title: string; content: string; lesson?: number }[]>> = {
  system: [
    { title: '欢迎来到棋友们中间', content: '先下一局棋力测评，就有了自己的等级分；想学棋，从“零基础：三招学会杀棋”开始。', lesson: basicMates.id },
    { title: '您的棋力测评已更新', content: '最近的评测对局已计入等级分，每一局的变动见“统计信息”。' },
    { title: '您举报的内容已处理', content: '感谢您的举报，处理结果见“我的举报”。' },
    { title: '新版本改进了对局时钟', content: '网络不稳时，双方看到的用时保持一致；断线后几秒内自动回到对局。' },
    { title: '本周日凌晨将短暂维护', content: '周日 3:00 至 3:30 不能开始新的对局，请提前下完手中的棋。' },
  ],
  vsko: [
    { title: '新课上线：中局战术', content: '一步棋同时做两件事：将军抽车、捉车带要杀、捉死车。', lesson: middleGame.id },
    { title: '残局闯关等您来', content: '从一步杀到长局，每过一关都会记下进度。入口在“下棋 - 残局闯关”。' },
    { title: '排行榜每局更新', content: '下完评测对局就能看到自己的名次，也可以只和同省、同市的棋友比。入口在“棋界 - 排行榜”。' },
    { title: '中炮对屏风马怎么学', content: '从八步棋里的道理讲起，再看过河车、平炮兑车和左马盘河。', lesson: screenHorses.id },
    { title: '学棋心得征集', content: '在“棋界 - 贴吧”发帖，说说您是怎么进步的。' },
  ],
  plenk: [
    { title: '和棋社的朋友下一盘', content: '在“棋界 - 棋社”里选一张空桌坐下，社友就能看到您在等人。' },
    { title: '每天签到有积分', content: '连续签到奖励更多，积分可以兑换课程代金券。入口在“我的 - 签到”。' },
    { title: '名局可以自己拆', content: '在“练棋 - 赛事库”打开任何一局，都能让 AI 分析每一步的得失。' },
    { title: '怎样看懂一盘棋', content: '先看双方的车在哪里，再看谁的子先到中路，最后看将帅是否安全。' },
    { title: '为什么是楚河汉界', content: '棋盘中间的界河，取自楚汉相争时以鸿沟为界、东西对峙的故事。' },
  ],
}

/**
 * In seconds, like the times that are handed to send and tell, not in milliseconds.
 */
const minute = 60
const day = 24 * 60 * minute

/** Enough talk for more than two pages, notices in every channel, and something unread in each but the last. */
export function seedChat({ accounts, clock, notices, privateChats }: Service): void {
  // All three are needed: with one missing, nothing is seeded.
  if (![1001, 1002, 1003].every((uid) => accounts.find(uid))) return
  const now = seconds(clock)
  for (let index = 0; index < 39; index++) {
    const [from, to] = index % 2 === 0 ? [1002, 1001] : [1001, 1002]
    // Ten at a time, every other day.
    const at = now - (4 - Math.floor(index / 10)) * 2 * day + (index % 10) * minute
    // Index 0 lands 8 days back, index 38 two days back plus 8 minutes. The hourly limits go by
    // the clock and not by these times, so all 39 count as sent now. Taking turns makes the two
    // known to each other at once; 1002 alone would be stopped after 20.
    privateChats.send(from, to, { type: messageTypes.text, content: talk[index % talk.length]! }, at)
  }
  // Has to stand between the talk and the card: what is sent after it is what 1001 finds unread.
  privateChats.readAll(1001, 1002)
  const { nickname, avatar } = accounts.get(1003)
  const card = normalizeShareCard({ kind: 'user', id: 1003, title: nickname, desc: 'uid 1003', image: avatar })
  privateChats.send(1002, 1001, { type: messageTypes.card, content: serializeShareCard(card) }, now - day)
  privateChats.send(1003, 1001, { type: messageTypes.text, content: '周末的棋社活动你来吗？' }, now - 30 * minute)
  for (const channel of noticeChannels) {
    for (const [index, { lesson, ...words }] of news[channel].entries()) {
      // With five entries the first is 15 days old and the last 3. An entry without a lesson gets
      // no link at all.
      notices.tell(1001, channel, { ...words, ...(lesson && { link: lessonLink(lesson) }) }, now - (5 - index) * 3 * day)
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
  // Stands for all three speakers, whose ids are this one and the next two.
  if (!accounts.find(crowd.first)) return
  const first = seconds(clock) - 3 * day
  for (const [index, [who, content]] of courseTalk.entries()) {
    // Ten lines a day, a minute apart: the last of the 24, index 23, comes a day ago plus 3
    // minutes, so none lies in the future.
    const at = first + Math.floor(index / 10) * day + (index % 10) * minute
    groupChats.send(crowd.first + who, { type: 'lesson', channel: basicMates.id }, { type: messageTypes.text, content }, at)
  }
}
