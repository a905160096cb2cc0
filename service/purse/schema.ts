/*
 * Lists the SQL steps that create the purse's tables.
 */
import type { Steps } from '../core/store'

/**
 * The index starts with uid and purse, by which every sum over `flow` is narrowed.
 */
export const purseSteps: Steps = {
  'purse 1': `
    create table flow (
      id integer primary key autoincrement, uid integer not null, purse text not null, num integer not null, at integer not null,
      doc text not null
    );
    create index flow_uid on flow (uid, purse, id);
  `,
  'purse 2': `
    create table attempt (uid integer not null, attempt text not null, at integer not null, answer text not null, primary key (uid, attempt));
  `,
}
