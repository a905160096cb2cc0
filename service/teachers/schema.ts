/*
 * Declares the table of teacher applications, one row for each uid, indexed by due time.
 */
import type { Steps } from '../core/store'

export const teacherSteps: Steps = {
  'teachers 1': `
    create table teacher_application (uid integer primary key, status integer not null, at integer not null, due integer, doc text not null);
    create index teacher_application_due on teacher_application (due);
  `,
}
