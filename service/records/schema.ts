/*
 * Defines the tables for records, collections, tags, likes, hidden games, reviews and trees as
 * named steps of SQL. Later steps build on earlier ones: the second alters chess, and the fifth
 * moves data out of it, so their order matters. What depends on a deleted row is cleared by
 * triggers, which is why the classes that use these tables delete only the row itself. Deletions
 * run on in chains: a folder takes its collected entries along, and each of these its tag links.
 */
import type { Steps } from '../core/store'

/**
 * Ids of chess are autoincrement, so the id of a deleted record is not given out again, and
 * sqlite_sequence has the row that Records.reserve moves forward. The index chess_attempt lets a
 * maker use an attempt once, while records without one are free to repeat. In the fifth step the
 * copy into chess_tree must come before the update: the update finds its records by that copy and
 * then removes tree and notes from doc, the only other place where they stood.
 */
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
  'records 2': `
    alter table chess add column attempt text;
    create unique index chess_attempt on chess (maker, attempt) where attempt is not null;
    create table collect (
      id integer primary key autoincrement, uid integer not null, kind text not null, ref text not null, folder integer not null,
      at integer not null, remark text not null, doc text not null, unique (uid, kind, ref)
    );
    create index collect_folder_id on collect (uid, kind, folder, id);
    create index collect_ref on collect (kind, ref);
    create table collect_folder (
      id integer primary key autoincrement, uid integer not null, kind text not null, sort integer not null, name text not null
    );
    create index collect_folder_uid on collect_folder (uid, kind, sort);
    create table collect_tag (id integer primary key autoincrement, uid integer not null, name text not null);
    create index collect_tag_uid on collect_tag (uid, id);
    create table collect_tagged (tag integer not null, collect integer not null, primary key (collect, tag)) without rowid;
    create index collect_tagged_tag on collect_tagged (tag);
    create table chess_hidden (chess integer not null, uid integer not null, primary key (chess, uid)) without rowid;
    create table chess_like (chess integer not null, uid integer not null, primary key (chess, uid)) without rowid;

    create trigger chess_gone after delete on chess begin
      delete from collect where kind = 'chess' and ref = cast(old.id as text);
      delete from chess_like where chess = old.id;
      delete from chess_hidden where chess = old.id;
    end;
    create trigger collect_gone after delete on collect begin delete from collect_tagged where collect = old.id; end;
    create trigger collect_folder_gone after delete on collect_folder begin
      delete from collect where uid = old.uid and kind = old.kind and folder = old.id;
    end;
    create trigger collect_tag_gone after delete on collect_tag begin delete from collect_tagged where tag = old.id; end;
  `,
  'records 3': 'create index chess_hidden_uid on chess_hidden (uid, chess)',
  'records 4': `
    create table chess_review (
      chess integer not null, ply integer not null, score integer not null, best text not null, primary key (chess, ply)
    ) without rowid;
    create trigger chess_review_gone after delete on chess begin delete from chess_review where chess = old.id; end;
  `,
  'records 5': `
    create table chess_tree (chess integer primary key, doc text not null);
    insert into chess_tree select id, json_object('tree', doc -> '$.tree', 'notes', doc -> '$.notes') from chess
      where origin in (0, 5, 7, 8, 10) and doc ->> '$.tree' is not null;
    update chess set doc = json_remove(doc, '$.tree', '$.notes') where id in (select chess from chess_tree);
    create trigger chess_tree_gone after delete on chess begin delete from chess_tree where chess = old.id; end;
  `,
}
