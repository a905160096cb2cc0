import type { Steps } from '../core/store'

export const walletSteps: Steps = {
  'wallet 1': `
    create table ad_reward (id text primary key, uid integer not null, kind text not null, at integer not null);
    create index ad_reward_uid on ad_reward (uid, kind, at);
  `,
}
