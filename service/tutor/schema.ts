import type { Steps } from '../core/store'

/** What reviewed games say of their players: the parts of each game, missing where it didn't get so far, and the positions gone wrong. */
export const tutorSteps: Steps = {
  'tutor 1': `
    create table judged_game (
      player text not null, side integer not null, chess integer not null,
      opening integer, middle integer, ending integer, mates integer not null, primary key (player, side, chess)
    ) without rowid;
    create table mistake (
      player text not null, kind text not null, ending text not null, chess integer not null, ply integer not null,
      primary key (player, kind, chess, ply)
    ) without rowid;
  `,
}
