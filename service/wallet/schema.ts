/*
 * Holds the SQL that builds the wallet's tables, in named steps that build on one another.
 */
import type { Steps } from '../core/store'

/**
 * Steps 3 and 4 alter tables of step 2, so the order must stay. Columns beside doc are those that
 * queries filter or sort by, such as a coupon's until; its orderid stays null until it is spent.
 * The uid key of invitation allows one inviter for each user. Withdrawals from before step 4 count
 * as commission.
 */
export const walletSteps: Steps = {
  'wallet 1': `
    create table ad_reward (id text primary key, uid integer not null, kind text not null, at integer not null);
    create index ad_reward_uid on ad_reward (uid, kind, at);
  `,
  'wallet 2': `
    create table rated_day (uid integer not null, day integer not null, doc text not null, primary key (uid, day));
    create table invitation (uid integer primary key, inviter integer not null, at integer not null);
    create index invitation_inviter on invitation (inviter, at);
    create table withdrawal (
      id integer primary key autoincrement, uid integer not null, status text not null, at integer not null, doc text not null
    );
    create index withdrawal_uid on withdrawal (uid, id);
    create index withdrawal_status on withdrawal (status);
    create table coupon_offer (id integer primary key, remaining integer not null, doc text not null);
    create table coupon (id integer primary key autoincrement, uid integer not null, until integer not null, doc text not null);
    create index coupon_uid on coupon (uid, until);
  `,
  'wallet 3': `
    alter table coupon add column orderid text;
    create table welcome_coupon (uid integer primary key, offered_at integer not null, claimed_at integer);
  `,
  'wallet 4': "alter table withdrawal add column purse text not null default 'commission'",
}
