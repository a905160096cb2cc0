/*
 * Creates the table of usage events, with an index for finding one uid's rows.
 */
import type { Steps } from '../core/store'

export const commonSteps: Steps = {
  'platform 1': `
    create table usage (id integer primary key autoincrement, at integer not null, uid text not null, event text not null, doc text not null);
    create index usage_uid on usage (uid);
  `,
}
