import type { Steps } from '../core/store'

/**
 * The games of the library stand among the records; `library_game` has what a search looks at. Names stand once each: those who
 * have no class have no page either.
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
}
