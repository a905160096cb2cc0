/*
 * Lays out the tables for messages, conversations and notices as two named steps of SQL. The
 * second alters a table of the first, so their order matters.
 */
import type { Steps } from '../core/store'

/**
 * SQLite lets a unique index hold many nulls: messages without a sendid don't collide, while one
 * sender can't store the same sendid twice. Notices from before the second step have null as their
 * event.
 */
export const chatSteps: Steps = {
  'chat 1': `
    create table message (
      id integer primary key autoincrement, chat text not null, uid integer not null, type integer not null, at integer not null, sendid text,
      doc text not null
    );
    create index message_chat on message (chat, id, uid);
    create unique index message_sendid on message (uid, sendid);
    create table hidden_message (uid integer not null, message integer not null, primary key (uid, message)) without rowid;
    create table conversation (
      uid integer not null, friend integer not null, last integer not null, at integer not null, seen integer not null,
      primary key (uid, friend)
    );
    create index conversation_at on conversation (uid, at);
    create table notice (
      id integer primary key autoincrement, uid integer not null, channel text not null, at integer not null, doc text not null
    );
    create index notice_channel on notice (uid, channel, id);
    create table notice_seen (uid integer not null, channel text not null, last integer not null, primary key (uid, channel));
  `,
  'chat 2': `
    alter table notice add column event text;
    create index notice_event on notice (uid, channel, event);
  `,
}
