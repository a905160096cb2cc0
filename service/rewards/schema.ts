import type { Steps } from '../core/store'

/** `signer` sums up the sign-ins of somebody, for the lists that rank him. */
export const rewardSteps: Steps = {
  'rewards 1': `
    create table sign_in (
      id integer primary key autoincrement, uid integer not null, day integer not null, at integer not null, doc text not null, unique (uid, day)
    );
    create index sign_in_day on sign_in (day, id);
    create table signer (
      uid integer primary key, last_day integer not null, streak integer not null, days integer not null, points integer not null, doc text not null
    );
    create index signer_streak on signer (streak);
    create index signer_points on signer (points);
  `,
}
