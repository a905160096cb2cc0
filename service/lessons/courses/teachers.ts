/**
 * Describes the teachers as constants that a course refers to whole. The `id` also picks the
 * portrait in teacher-drawing.ts, so each teacher needs a look under the same number.
 */
export interface TeacherSource {
  id: number
  name: string
  /** Under the name. */
  title: string
  about: readonly string[]
}

export const lin: TeacherSource = {
  id: 24,
  name: '林知远',
  title: '布局讲师',
  about: [
    '二十年业余赛场经历，专门研究中炮与屏风马的对攻体系。',
    '讲布局从不要求死记：每一步先问“它在抢什么”，再看棋谱怎么回答。',
  ],
}

export const su: TeacherSource = {
  id: 25,
  name: '苏晓棠',
  title: '杀法与中局讲师',
  about: [
    '少年宫象棋教练，带过三百多名零基础学员。',
    '课堂从杀棋开始：先知道终点在哪里，中局的每一步才有方向。',
  ],
}

export const gu: TeacherSource = {
  id: 26,
  name: '顾老炮',
  title: '残局讲师',
  about: [
    '公园棋摊上下了四十年残局，后来把心得整理成了课程。',
    '他的口头禅是“子少了，道理才看得清”。',
  ],
}
