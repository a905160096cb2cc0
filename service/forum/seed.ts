/*
 * Writes a first set of posts with their likes, comments and replies, through the same services
 * that serve requests. seedForum takes the posts in order, dates each back from now, and spreads
 * its talk over the time since. The accounts must have been seeded before, as authors and fans are
 * taken from them. It doesn't look for earlier posts, so each run that finds the accounts adds the
 * whole set.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import type { Service } from '../service'

interface SeededPost {
  by: number
  hoursAgo: number
  title: string
  content: string
  /**
   * Left out it is undefined, and posts.add puts 0 in its place.
   */
  position?: number
  /** In service/forum/pictures. */
  pictures?: readonly string[]
  /**
   * How many fans seedForum goes through, each a member of the crowd; more than `crowd.size` would
   * only repeat some, and a repeated like isn't counted.
   */
  likes: number
  /**
   * In the order of time: each entry and its replies are dated before the next entry.
   */
  talk: readonly SeededComment[]
}

interface SeededComment {
  by: number
  says: string
  likes?: number
  /**
   * Replies are pairs without likes of their own.
   */
  replies?: readonly (readonly [by: number, says: string])[]
}

/**
 * Counts from 0, so `index` has to stay below `crowd.size`.
 */
const one = (index: number): number => crowd.first + index

/** The oldest first, as they were written. */
const seededPosts: readonly SeededPost[] = [
  {
    by: 1005, hoursAgo: 500, position: 1, likes: 31,
    title: '新朋友报到：你是怎么爱上象棋的？',
    content: '我小时候蹲在巷口看大爷们下棋，一看就是一下午，后来忍不住支了一招，被瞪了回来，从此发誓要自己坐上去。\n\n新来的朋友在这里打个招呼吧，说说你的第一盘棋。发帖聊棋就好，别发广告，输了棋也别骂人。',
    talk: [
      { by: 1003, says: '爷爷教的，让我一车一马，让到我小学毕业那年他让不动了。', likes: 12, replies: [[1005, '爷爷那天一定很高兴'], [1003, '他说是他让的，到现在也不承认']] },
      { by: one(9), says: '大学宿舍停电，只剩一副象棋。', likes: 8 },
      { by: 1004, says: '今天刚注册，马走日还总绊自己的腿，请多关照。', likes: 5, replies: [[one(3), '欢迎！先去练一练里过几关，很快就顺了']] },
    ],
  },
  {
    by: 1005, hoursAgo: 320, position: 1, likes: 18,
    title: '求助的帖子怎么写，大家更愿意回？',
    content: '三句话就够：下到第几回合、轮到谁走、你自己想怎么走。\n\n能配一张局面图最好。只写“这盘怎么输的”，谁也猜不出来。解决了记得回来说一声，帮过你的人会高兴。',
    talk: [{ by: one(5), says: '再加一句：先自己想五分钟，再来问。', likes: 9 }],
  },
  {
    by: one(14), hoursAgo: 130, likes: 9,
    title: '教七岁女儿下棋，她先学会了悔棋',
    content: '规则讲了三遍，别的都没记住，就记住了“可以商量”。现在每走一步都要跟我商量。\n\n有孩子的棋友，你们是怎么让孩子坐得住的？',
    talk: [
      { by: one(22), says: '先只摆帅和几个兵，五分钟一盘，赢了给贴纸。棋子慢慢加。', likes: 7, replies: [[one(14), '这个办法好，今晚就试']] },
      { by: 1002, says: '别急着教，让她看你输几盘，她就有兴趣了。', likes: 11 },
    ],
  },
  {
    by: one(31), hoursAgo: 96, likes: 14,
    title: '社区赛事归来，第一次拿到前三',
    content: '七轮积分编排，前六轮五胜一负，最后一轮碰上去年的冠军，中局少一个兵，硬是守成了和棋。\n\n最大的感受：平时在手机上走得太快，线下坐在对面，才知道什么叫时间。奖品是一桶油，全家都很支持我继续参赛。',
    talk: [
      { by: 1001, says: '恭喜！少兵守和最见功夫，有棋谱吗？', likes: 4, replies: [[one(31), '凭记忆录了一份，残局那段对不上了，回头补']] },
      { by: one(40), says: '一桶油可还行，我们这儿发的是毛巾。', likes: 6 },
    ],
  },
  {
    by: 1007, hoursAgo: 70, likes: 17,
    title: '中炮对屏风马，车二进六之后先平炮还是先跳马？',
    content: '开局书上说平炮兑车最稳，可我兑完总觉得没棋可下，三十回合就和了。\n\n改走马７进６，又常被对手兵五进一冲过来，中路挡不住。喜欢后手对攻的朋友，你们第七回合都怎么走？',
    talk: [
      { by: 1002, says: '想赢就别兑车。先补一手士，中路厚了再跳马，他冲中兵你就有反击。', likes: 9, replies: [[1007, '试了两盘，一胜一负，确实比原来有得下'], [one(5), '补士慢一步，左翼的车要当心']] },
      { by: 1001, says: '平炮兑车不是求和，兑完看谁的马先过河。把那几盘和棋复盘一下，多半是马没出来。', likes: 13 },
      { by: one(18), says: '我后手一律走反宫马，谁也别背谱。' },
    ],
  },
  {
    by: one(7), hoursAgo: 47, likes: 6,
    title: '等级分在1400上下卡了三个月，求指点',
    content: '每次刚上去就连输几盘掉下来。对局大多数是中局漏着，不是没看见，是看见了以为没事。\n\n要不要先停一阵，专门做题？',
    talk: [
      { by: 1003, says: '走之前问自己一句：他下一步想干什么？就这一句，我涨了一百多分。', likes: 15 },
      { by: one(26), says: '输了别马上再开一盘，我的分都是夜里十二点以后掉的。', likes: 10, replies: [[one(7), '说的就是我']] },
    ],
  },
  {
    by: 1001, hoursAgo: 22, likes: 22, pictures: ['1.png', '2.png', '3.png', '4.png'],
    title: '四个例胜残局，我实战只赢下了50%',
    content: '书上都写着红先必胜，AI也说胜率100%，到了自己手里，四盘赢了两盘，另外两盘走成了和棋。\n\n图一图二我赢了，图三图四没赢下来。各位不看答案，能赢几个？',
    talk: [
      { by: 1002, says: '图三要先把老将逼到一边，再动兵，急不得。', likes: 8, replies: [[1001, '我就是兵冲早了'], [one(11), '同样的错误，握手']] },
      { by: 1008, says: '四个都在残局练习里，带着走一遍就记住了，比背口诀管用。', likes: 6 },
      { by: one(33), says: '赢了一个，其他三个都是对面赢了我……', likes: 9 },
    ],
  },
  {
    by: one(45), hoursAgo: 8, likes: 4,
    title: '用飞相局慢慢磨，半年涨了两百分',
    content: '不背谱，不对攻，先把子力都走出来，等对手着急。\n\n缺点是一盘棋要下半个钟头，媳妇喊吃饭的时候最容易输。',
    talk: [{ by: one(2), says: '最怕碰到你这样的，急又急不得，慢又慢不过。', likes: 3 }],
  },
  {
    by: 1003, hoursAgo: 2, likes: 2,
    title: '有没有晚上九点以后一起练棋的？',
    content: '孩子睡了才有空，每晚两三盘，十分钟一盘，下完一起复盘。水平四级左右，输赢无所谓，别中途离开就行。',
    talk: [],
  },
]

export function seedForum({ accounts, clock, comments, posts }: Service): void {
  if (!accounts.find(crowd.first)) return
  // Read once, so that all posts and their talk are dated from the same moment.
  const now = seconds(clock)
  for (const { by, hoursAgo, title, content, position, pictures = [], likes, talk } of seededPosts) {
    const at = now - hoursAgo * 3600
    // The usual checks hold here too: a title outside 5 to 31 characters or a refused word throws
    // and ends the seeding.
    const ref = posts.add(by, { title, content, pictures: pictures.map(pictureFile) }, { at, position })
    // Steps of 7 scatter the fans: for `hoursAgo` 22 they start at 22, 29, 36, before the
    // remainder is taken. They differ as long as 7 doesn't divide `crowd.size` and `likes` doesn't
    // exceed it.
    for (let fan = 0; fan < likes; fan++) posts.like(one((fan * 7 + hoursAgo) % crowd.size), posts.need(ref), true)

    // Each comment counts as one, the null, plus its replies: the first post has three comments
    // and three replies, so 6.
    const said = talk.flatMap(({ replies = [] }) => [null, ...replies]).length
    // Moved on by `next` in equal steps, with one step left over before now. A post from 8 hours
    // ago with one comment: 28,800 / 2 = 14,400 seconds, so the comment is four hours old.
    let time = at
    // Talk goes on until shortly before now.
    const next = (): number => (time += Math.floor((now - at) / (said + 1)))
    for (const { by: author, says, likes: fans = 0, replies = [] } of talk) {
      // Its number is kept: the replies hang on it, and it shifts where the choice of fans begins,
      // so comments don't all share the same ones.
      const thread = comments.add(author, { kind: 'post', ref, thread: 0, answers: 0 }, { content: says, picture: '' }, next())
      for (const [who, answer] of replies) comments.add(who, { kind: 'post', ref, thread, answers: 0 }, { content: answer, picture: '' }, next())
      for (let fan = 0; fan < fans; fan++) comments.like(one((fan * 11 + thread) % crowd.size), comments.need(author, thread), true)
    }
  }
}

/**
 * posts.add takes pictures as data URLs, as clients send them. The type is fixed, so the folder
 * may hold only PNG files for this. The path starts from this module, whatever the working
 * directory is.
 */
function pictureFile(name: string): string {
  return `data:image/png;base64,${readFileSync(path.join(import.meta.dirname, 'pictures', name), 'base64')}`
}
