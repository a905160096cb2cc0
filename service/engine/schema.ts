/*
 * Holds the SQL steps that build the engine's tables. Later steps lean on earlier ones: the second
 * clears rows of `eval`, the fourth drops what the third made, so that `eval` and `mm_game` are
 * what remains.
 */
import type { Steps } from '../core/store'

export const engineSteps: Steps = {
  'engine 1': `
    create table eval (key text primary key, depth integer not null, doc text not null);
    create table mm_game (
      gid text primary key, uid integer not null, at integer not null, counts integer not null, doc text not null
    );
    create index mm_game_uid on mm_game (uid, at);
  `,
  // Found before searches had a greatest depth.
  'engine 2': 'delete from eval where depth > 30',
  'engine 3': `
    create table library_move (
      position text not null, move text not null, pool text not null, red integer not null, draw integer not null, black integer not null,
      primary key (position, pool, move)
    ) without rowid;
  `,
  // The trees have it now.
  'engine 4': 'drop table library_move',
}
