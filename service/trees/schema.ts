import type { Steps } from '../core/store'

/**
 * How kept games went. `tree_move` counts what was played in each position of the games that all may see, `tree_position` finds
 * the games behind it, and `tree_game` tells whose trees a game stands in, and whether it was kept with all its scores; `tree_opening` counts them for the pools.
 */
export const treeSteps: Steps = {
  'trees 1': `
    create table tree_move (
      position integer not null, pool integer not null, move integer not null,
      red integer not null, draw integer not null, black integer not null, primary key (position, pool, move)
    ) without rowid;
    create table tree_position (
      position integer not null, chess integer not null, pool integer not null, move integer not null, result integer not null,
      primary key (position, chess)
    ) without rowid;
    create table tree_game (
      owner text not null, side integer not null, chess integer not null, opening integer not null, result integer not null,
      scored integer not null, primary key (owner, side, chess)
    ) without rowid;
    create table tree_opening (
      pool integer not null, opening integer not null, red integer not null, draw integer not null, black integer not null,
      primary key (pool, opening)
    ) without rowid;
  `,
}
