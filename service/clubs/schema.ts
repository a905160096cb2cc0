/*
 * Creates the tables behind clubs, their members and what is set for their tables, with indexes
 * for the queries on them.
 */
import type { Steps } from '../core/store'

/**
 * What SQL filters or sorts by has a column of its own, such as province and members; name,
 * notice, city and the number of tables have none.
 */
export const clubSteps: Steps = {
  'clubs 1': `
    create table club (
      numbers integer primary key, owner integer not null, official integer not null, province text not null, members integer not null,
      opening integer, unused_until integer, doc text not null
    );
    create index club_size on club (members, numbers);
    create index club_place on club (province, official, members);
    create index club_unused on club (unused_until);
    create index club_opening on club (opening);
    create table club_member (
      club integer not null, uid integer not null, status integer not null, at integer not null, gone integer not null, primary key (club, uid)
    ) without rowid;
    create index club_member_uid on club_member (uid, status);
    create table club_table (club integer not null, place integer not null, password text not null, info text not null, primary key (club, place)) without rowid;
  `,
}
