import { numberOf, textOf } from '@/core/json'
import type { LessonAbout } from '@/core/protocol/lessons'
import type { LessonDetail } from '@/network/lessons/lesson-api'

export type LessonFacts = ReturnType<typeof lessonFacts>

/** What the pages of a lesson show of it. */
export function lessonFacts({ lesson }: Pick<LessonDetail, 'lesson'>) {
  const text = (field: keyof LessonAbout) => textOf(lesson[field]).trim()
  const number = (field: keyof LessonAbout) => numberOf(lesson[field])
  const price = number('price')
  const club = text('aid')
  const isFree = price < 1
  return {
    bookname: text('bookname'),
    image: text('images'),
    price,
    marketprice: number('marketprice'),
    isFree,
    buyText: isFree ? '立即学习' : `购买 ¥${Math.round(price * 100) / 100}`,
    isOwnProduct: number('self_employed') === 1,
    difficulty: [text('difficulty'), text('strength_id')].filter(Boolean).join(' · '),
    totalson: number('totalson'),
    buyTotal: number('buyTotal'),
    /** A number, or a word for no limit. */
    stock: text('stock'),
    soldOut: number('stock_config') === 1 && number('stock') === 0,
    /** The share of good ratings. */
    score: number('score'),
    scorePercent: Math.round(100 * number('score')),
    /** The points that come with its purchase. */
    integral: number('integral'),
    /** HTML. */
    descript: text('descript'),
    /** A membership opens it. */
    vipview: number('vipview') > 0,
    /** The number of its club; "" without one. */
    club: club === '0' ? '' : club,
    teacherid: number('teacherid'),
    initFen: text('initFen'),
    firstHand: text('first_hand'),
    weixinQrcode: text('weixin_qrcode'),
    qq: text('qq'),
    qqHref: text('qqhref'),
    qqGroup: text('qqgroup'),
    qqGroupLink: text('qqgroupLink'),
  }
}

export function teacherFacts({ teacher }: Pick<LessonDetail, 'teacher'>) {
  return {
    id: textOf(teacher.id),
    name: textOf(teacher.teacher).trim(),
    photo: textOf(teacher.teacherphoto).trim(),
    /** HTML. */
    about: textOf(teacher.teacherdes).trim(),
    score5: teacher.score5,
    rate: teacher.rate,
    lessons: numberOf(teacher.total),
    students: numberOf(teacher.student_num),
  }
}
