/*
 * Lays out the tables for comments, likes and evaluations and leaves the clearing up to triggers:
 * a deleted chess record takes its comments along, a deleted comment its replies and their likes.
 */
import type { Steps } from '../core/store'

/**
 * In comment_gone the likes must go first, as they are found through the replies that the next
 * statement deletes. Comments with a null sendid don't clash in the unique index.
 */
export const commentSteps: Steps = {
  'comments 1': `
    create table comment (
      id integer primary key autoincrement, kind text not null, ref integer not null, thread integer not null, uid integer not null,
      at integer not null, likes integer not null, sendid text, doc text not null
    );
    create index comment_time on comment (kind, ref, thread, id);
    create index comment_thread on comment (thread, id);
    create unique index comment_sendid on comment (uid, sendid);
    create table comment_like (comment integer not null, uid integer not null, primary key (comment, uid)) without rowid;
    create table evaluation (
      id integer primary key autoincrement, kind text not null, ref integer not null, uid integer not null, grade integer not null,
      at integer not null, doc text not null, unique (kind, ref, uid)
    );

    create trigger comment_gone after delete on comment begin
      delete from comment_like where comment = old.id or comment in (select id from comment where thread = old.id);
      delete from comment where thread = old.id;
    end;
    create trigger commented_chess_gone after delete on chess begin delete from comment where kind = 'chess' and ref = old.id; end;
  `,
}
