/*
 * Answers four routes by reading the input, asking lessons for the teachers or courses, and
 * letting the views shape the reply for whoever asks.
 */
import type { Operations, Service } from '../service'
import { page, uid as readId } from '../wire/input'
import { apiOps } from '../wire/registry'

const psize = 20

export function teacherOperations({ lessons, lessonView, teacherView }: Service): Operations {
  return {
    api: apiOps({
      'teacherlist/getTeachers': { who: 'any', run: (call, body) => lessons.teacherPage(page(body, psize)).map((teacher) => teacherView.row(teacher, call)) },
      'teacher/init': { who: 'any', run: (call, { id }) => teacherView.page(lessons.needTeacher(readId(id)), call) },
      'teacher/getLessonGroups': { who: 'any', run: (call, { id }) => teacherView.groups(lessons.needTeacher(readId(id)).id, call) },
      'teacher/getLessonList': {
        who: 'any',
        // The id leads to the teacher first, and his own id then selects the courses, which page
        // cuts by psize.
        run: (call, body) => lessons.ofTeacher(lessons.needTeacher(readId(body.id)).id, page(body, psize)).map((lesson) => lessonView.row(lesson, call)),
      },
    }),
  }
}
