import type { Steps } from '../core/store'

export const recordSteps: Steps = {
  'records 1': `
    create table chess (
      id integer primary key autoincrement, maker integer, red_uid integer, black_uid integer, origin integer not null,
      result integer not null, at integer not null, open integer not null, doc text not null
    );
    create index chess_maker on chess (maker, at);
    create index chess_red on chess (red_uid, at);
    create index chess_black on chess (black_uid, at);
  `,
}
