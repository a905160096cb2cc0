/*
 * Builds one seeding step per course, keyed by the course id, that fills the lesson with ratings
 * and comments from the two fixed lists. A step reads the lesson's owners from the store, writes
 * the ratings, then the comments with their answers and likes, all dated back from now. Marking
 * the teacher's notices read comes last, so that it covers what the earlier writes caused.
 */
import { seconds } from '../core/clock'
import { courses } from '../lessons/courses/courses'
import type { Service } from '../service'

const hour = 3600

const opinions: readonly [grade: number, content: string, thanks?: string][] = [
  [5, '讲得很清楚，每一步为什么这样走都说到了', '谢谢支持，下一课见'],
  [5, '学完当天就用上了，赢了一盘'],
  [4, '内容很好，希望再多几道练习', '练习会陆续补充，先把每课后面的局面摆熟'],
  [5, '一节不长，上下班路上正好看一节'],
  [3, '对我来说稍微浅了一点，适合基础不牢的棋友'],
  [5, '跟着棋谱再摆一遍，印象更深'],
  [4, '节奏合适，关键局面停得够久'],
  [5, ''],
  [5, '以前死记硬背，现在知道道理在哪里了'],
  [4, '值得反复看'],
]

const talk: readonly [content: string, answer?: string][] = [
  ['最后那个局面如果对方不吃，还有别的杀法吗？', '有的，把子力换个次序同样能成，可以在棋盘上摆摆看'],
  ['看了两遍才明白为什么要先走这一步'],
  ['初学者可以直接学这门课吗？', '会走子就可以，从第一节按顺序看'],
  ['课后的局面很有用，走错了再回来看视频'],
  ['我在对局里走出了一样的棋形，对手直接认输了'],
  ['字幕和棋盘一起看，不用暂停记谱，方便'],
  ['请问下一节大概什么时候更新？'],
]

/** What learners think and say of each course; a teacher with an account answers. */
export const courseVoices: Readonly<Record<string, (service: Service) => void>> = Object.fromEntries(
  courses.map(({ id }) => [`voices of course ${id}`, (service: Service) => addVoices(service, id)]),
)

function addVoices(service: Service, course: number): void {
  const { appraisals, clock, comments, lessons, notices, store } = service
  // Stays undefined when the teacher has no account; ratings then get an empty reply, and the
  // answers and the reading of notices are skipped.
  const teacher = lessons.teacher(lessons.need(course).teacher)?.uid
  // Sorted and distinct, so the slices below are the same on each run and nobody rates a course
  // twice.
  const learners = store.rows('select distinct uid from owned_lesson where lesson = ? order by uid', course).map(({ uid }) => Number(uid)).filter((uid) => uid > 1100)
  const now = seconds(clock)
  const place = { kind: 'lesson', ref: course, answers: 0 } as const
  for (const [index, uid] of learners.slice(0, opinions.length).entries()) {
    // The course number shifts the start: course 3 begins with opinions[3]. At most ten learners
    // meet ten opinions, so none repeats within a course.
    const [grade, content, thanks] = opinions[(index + course) % opinions.length]!
    appraisals.add(uid, 'lesson', course, { grade, content, reply: (teacher && thanks) || '' }, now - (opinions.length - index) * 20 * hour)
  }
  // Takes the last 3 to 7 learners, no more than there are entries in talk.
  for (const [index, uid] of learners.slice(-(3 + (course % 5))).entries()) {
    const [content, answer] = talk[(index + course) % talk.length]!
    // Index 0 lies 63 hours back and index 6 nine, so an answer one hour later still precedes the
    // next comment.
    const at = now - (talk.length - index) * 9 * hour
    comments.add(uid, { ...place, thread: 0 }, { content, picture: '' }, at)
    // Reads the new comment back, since its id opens the thread and the likes need the row.
    const [comment] = comments.page(uid, place, { limit: 1, offset: 0 })
    if (!comment) continue
    if (teacher && answer) comments.add(teacher, { ...place, thread: comment.id }, { content: answer, picture: '' }, at + hour)
    // Gives 0, 3, 1, 4, 2, 0, 3 likes for indexes 0 to 6, fewer if there are not enough learners.
    for (const fan of learners.slice(0, (index * 3) % 5)) comments.toggleLike(fan, comment)
  }
  if (teacher) for (const channel of ['comment', 'prize'] as const) notices.readAll(teacher, channel)
}
