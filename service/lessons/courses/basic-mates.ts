/*
 * Describes one course as plain data. The empty `plans` make it free. In `line` the moves of both
 * sides follow from `position`, with remarks in braces, and end in the mate that `verdict` names.
 */
import type { CourseSource } from './source'
import { su } from './teachers'

export const basicMates: CourseSource = {
  id: 21,
  title: '三招学会杀棋',
  teacher: su,
  cover: { word: '杀', position: '3k5/9/9/9/9/9/9/9/4R4/4K4 w' },
  about: ['会走子，却不知道怎么赢？', '这门免费小课用最少的棋子，讲清“将军”和“绝杀”的区别。'],
  category: '象棋中局',
  family: '基本杀法',
  difficulty: '入门',
  strength: '刚学会走子',
  plans: [],
  chapters: [{
    title: '第一章 杀棋的道理',
    sections: [{
      id: 2101,
      title: '双车错：两车轮流将军',
      kind: 'video',
      position: '4k4/9/9/9/9/9/9/9/R8/1R1K5 w',
      verdict: '红胜',
      line: `{两个车配合，一个守线，一个将军，这就是“双车错”。}
        车九进七 {先把车开到对方九宫的门口，守住这条横线。} 将5平6
        车八进九 {另一个车沉底将军。将不能上，也不能留在底线：绝杀。}`,
    }],
  }],
}
