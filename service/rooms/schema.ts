/*
 * Declares the SQL that builds the tables for rooms, presence and untold endings as named steps.
 * Later steps alter tables that earlier ones create, so they only work in this order.
 */
import type { Steps } from '../core/store'

/**
 * With uid as its primary key, present holds one room at most for a person.
 */
export const roomSteps: Steps = {
  'rooms 1': `
    create table room (id integer primary key, type text not null, state text not null, doc text not null);
    create index room_state on room (state, type);
    create table present (uid integer primary key, room integer not null, at integer not null);
    create index present_room on present (room, at);
    create table heartbeat (id integer primary key check (id = 1), at integer not null);
  `,
  'rooms 2': `
    alter table room add column club integer;
    alter table room add column club_table integer;
    create index room_club on room (club, club_table);
  `,
  'rooms 3': `
    create table untold_ending (uid integer, room integer, doc text not null, primary key (uid, room));
  `,
  'presence 1': 'alter table present add column away integer',
}
