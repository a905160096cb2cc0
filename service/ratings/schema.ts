/*
 * Holds the SQL that sets up the tables for scores, as named steps. Results per level lie in
 * `level_score` and ratings per line in `rating`; triggers copy from there into `ranked` whoever
 * may be listed, together with his province and city. `Ratings.ranking` and `Ratings.place` read
 * `ranked` alone, so code that writes a rating or changes an account needn't touch it.
 */
import type { Steps } from '../core/store'

/**
 * Later steps build on the tables of earlier ones. `insert into ranked select *` matches columns
 * by position, so `rankable` must name them in the order of `ranked`. The triggers for changes
 * delete before they copy: uid and line are the primary key, and whoever the view no longer lets
 * in, such as a closed account, has to vanish.
 */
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
  // `ranked` holds what the lists are read from, in their order: a place among many is counted in one index.
  'ratings 4': `
    alter table rating add column streak integer;
    create table ranked (
      uid integer not null, line text not null, province text, city text, value integer not null, games integer not null,
      primary key (uid, line)
    ) without rowid;
    create index ranked_nation on ranked (line, value desc, games desc, uid);
    create index ranked_province on ranked (line, province, value desc, games desc, uid);
    create index ranked_city on ranked (line, province, city, value desc, games desc, uid);

    create view rankable as
      select uid, line, province, city, value, games from rating join account using (uid)
      where games > 0 and line <> 'engine' and bot = 0 and closed_at is null;
    insert into ranked select * from rankable;

    create trigger rating_added after insert on rating begin
      insert into ranked select * from rankable where uid = new.uid and line = new.line;
    end;
    create trigger rating_changed after update on rating begin
      delete from ranked where uid = new.uid and line = new.line;
      insert into ranked select * from rankable where uid = new.uid and line = new.line;
    end;
    create trigger rating_gone after delete on rating begin delete from ranked where uid = old.uid and line = old.line; end;
    create trigger ranked_person_changed after update on account
      when old.province is not new.province or old.city is not new.city or old.bot <> new.bot or old.closed_at is not new.closed_at
    begin
      delete from ranked where uid = new.uid;
      insert into ranked select * from rankable where uid = new.uid;
    end;
  `,
}
