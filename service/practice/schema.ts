/*
 * Creates the tables of practice progress: one row for each user in the challenge, and one for
 * each user and ending.
 */
import type { Steps } from '../core/store'

export const practiceSteps: Steps = {
  'practice 1': `
    create table endgame_progress (uid integer primary key, passed integer not null);
    create table ending_progress (
      uid integer not null, item text not null, wins integer not null, best integer not null, at integer not null, doc text not null,
      primary key (uid, item)
    ) without rowid;
  `,
}
