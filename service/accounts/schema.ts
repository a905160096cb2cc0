/*
 * Holds the SQL that builds the tables for accounts, identities, logins and tickets, in named
 * steps. Later steps change what earlier ones made, so their order counts.
 */
import type { Steps } from '../core/store'

/**
 * Accounts without a mobile don't clash, since a unique index lets null repeat. In 'accounts 4'
 * the update reads the row as it was, so province and city are still found in the doc that the
 * same statement strips of them. The indexes with a where clause serve only queries that imply
 * that condition.
 */
export const accountSteps: Steps = {
  'accounts 1': `
    create table account (
      uid integer primary key, kind text not null, nickname text not null, mobile text, bot integer not null,
      seen_at integer not null, closed_at integer, doc text not null
    );
    create unique index account_mobile on account (mobile);
    create index account_nickname on account (nickname);
    create table identity (
      provider text not null, subject text not null, uid integer not null, doc text not null, primary key (provider, subject)
    );
    create index identity_uid on identity (uid);
    create table login (
      hash text primary key, uid integer not null, kind text not null, expires_at integer not null, entered integer not null,
      ended_at integer, doc text not null
    );
    create index login_uid on login (uid);
  `,
  'accounts 2': `
    create table ticket (
      id text primary key, kind text not null, key text not null, expires_at integer not null, tries integer not null, doc text not null
    );
    create index ticket_key on ticket (kind, key, expires_at);
  `,
  'accounts 3': "create index account_unused on account (uid) where kind = 'yk' and seen_at = 0",
  'accounts 4': `
    alter table account add column province text;
    alter table account add column city text;
    update account set province = json_extract(doc, '$.province'), city = json_extract(doc, '$.city'), doc = json_remove(doc, '$.province', '$.city');
    create index account_place on account (province, city);
  `,
  'accounts 5': 'create index account_bots on account (uid) where bot = 1',
}
