import type { Steps } from '../core/store'

/**
 * The games of the library stand among the records; `library_game` has what a search looks at. Names stand once each: those who
 * have no class have no page either. `library_base` tells which games these are, and how far they
 * have been taken in.
 */
export const librarySteps: Steps = {
  'library 1': `
    create table library_player (
      id integer primary key, name text not null, cat text not null, level text not null, games integer not null, engine real
    );
    create index library_player_cat on library_player (cat);
    create table library_event (id integer primary key, parent integer not null, year integer not null, name text not null);
    create index library_event_parent on library_event (parent);
    create table library_game (
      chess integer primary key, pool integer not null, red integer not null, black integer not null, result integer not null,
      at integer not null, event integer not null, section text not null, round text not null, opening integer not null
    );
    create index library_game_red on library_game (red, black, result);
    create index library_game_black on library_game (black, red, result);
    create index library_game_event on library_game (event, section, round);
    create table library_fan (player integer not null, uid integer not null, primary key (player, uid)) without rowid;
  `,
  'library 2': 'create table library_base (size integer not null, first integer not null, kept integer not null, planted integer not null)',
}

/** Makes room for other games. The records stay: somebody may have kept or shared them. */
export const clearing: readonly string[] = [
  'create temp table old_game as select id from chess where origin = 9',
  ...['judged_game', 'mistake', 'tree_game', 'tree_position'].map((table) => `delete from ${table} where chess in (select id from old_game)`),
  'drop table old_game',
  'delete from tree_move',
  `insert into tree_move select position, pool, move, sum(result = 1), sum(result = 3), sum(result = 2) from tree_position
   where pool > 0 and move > 0 group by position, pool, move`,
  'delete from tree_opening',
  `insert into tree_opening select 2, opening, sum(result = 1), sum(result = 3), sum(result = 2) from tree_game where owner = 'amateurs' group by opening`,
  ...['library_game', 'library_event', 'library_player', 'library_base'].map((table) => `delete from ${table}`),
]
