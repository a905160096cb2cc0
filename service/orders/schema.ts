import type { Steps } from '../core/store'

export const orderSteps: Steps = {
  'orders 1': `
    create table member (
      uid integer not null, level text not null, since integer not null, until integer not null, primary key (uid, level)
    );
  `,
}
