import type { Steps } from '../core/store'

export const ratingSteps: Steps = {
  'ratings 1': `
    create table level_score (
      uid integer not null, level_id integer not null, win integer not null, lose integer not null, draw integer not null,
      primary key (uid, level_id)
    );
    create index level_score_rank on level_score (level_id, win desc, lose, draw desc, uid);
  `,
  'ratings 2': `
    create table rating (
      uid integer not null, line text not null, value integer not null, games integer not null, wins integer not null,
      draws integer not null, primary key (uid, line)
    );
  `,
  'ratings 3': 'create index rating_value on rating (line, value)',
}
