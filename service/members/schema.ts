/*
 * Creates the tables for follows and reports: a pair of users can stand in follow only once, while
 * report lets the same user report the same target again.
 */
import type { Steps } from '../core/store'

export const memberSteps: Steps = {
  'members 1': `
    create table follow (
      id integer primary key autoincrement, uid integer not null, target integer not null, at integer not null, unique (uid, target)
    );
    create index follow_uid on follow (uid, id);
    create index follow_target on follow (target, id);
    create table report (
      id integer primary key autoincrement, uid integer not null, target integer not null, status integer not null, at integer not null,
      doc text not null
    );
    create index report_uid on report (uid, id);
  `,
}
