import type { Steps } from '../core/store'

/** Comments stand with all others; a post knows how many it has. */
export const forumSteps: Steps = {
  'forum 1': `
    create table post (
      id integer primary key autoincrement, uid integer not null, at integer not null, title text not null, content text not null,
      position integer not null, likes integer not null, comments integer not null, commented_at integer not null, doc text not null
    );
    create index post_author on post (uid, id);
    create index post_time on post (at);
    create table post_like (post integer not null, uid integer not null, primary key (post, uid)) without rowid;

    create trigger post_commented after insert on comment when new.kind = 'post' begin
      update post set comments = comments + (new.thread = 0), commented_at = max(commented_at, new.at) where id = new.ref;
    end;
    create trigger post_comment_gone after delete on comment when old.kind = 'post' begin
      update post set comments = comments - (old.thread = 0),
        commented_at = (select coalesce(max(at), 0) from comment where kind = 'post' and ref = old.ref)
      where id = old.ref;
    end;
    create trigger post_gone after delete on post begin delete from post_like where post = old.id; end;
  `,
  'forum 2': `
    create index post_newest on post (position = 1 desc, at desc, id desc);
    create index post_commented on post (position = 1 desc, max(at, commented_at) desc, id desc);
    create index post_recommended on post (position, uid, at, likes, comments);
  `,
}
