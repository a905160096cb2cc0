import type { Steps } from '../core/store'

/**
 * `lesson_owned` holds what somebody was sold or given, a course or a series; `owned_lesson` tells the courses that this comes to.
 * `lesson_position` finds the sections whose lines hold a position, as `position` does those to practise, and `lesson_record` the section that a record belongs to.
 * `lesson_audience` holds the people whom `lesson_audience_size` counts.
 */
export const lessonSteps: Steps = {
  'lessons 1': `
    create table teacher (id integer primary key, uid integer, doc text not null);
    create index teacher_uid on teacher (uid);
    create table lesson (id integer primary key, teacher integer not null, at integer not null, doc text not null);
    create index lesson_teacher on lesson (teacher);
    create table lesson_section (id integer primary key, lesson integer not null, place integer not null, doc text not null);
    create index lesson_section_place on lesson_section (lesson, place);
    create table lesson_task (id integer primary key, lesson integer not null, section integer not null, place integer not null, doc text not null);
    create index lesson_task_place on lesson_task (lesson, place);
    create table lesson_record (chess integer primary key, section integer not null);
    create index lesson_record_section on lesson_record (section, chess);
    create table lesson_position (
      position integer not null, section integer not null, move integer not null, lesson integer not null, primary key (position, section, move)
    ) without rowid;

    create table lesson_series (id integer primary key, doc text not null);
    create table lesson_series_part (series integer not null, lesson integer not null, place integer not null, primary key (series, lesson)) without rowid;
    create index lesson_series_part_lesson on lesson_series_part (lesson);

    create table lesson_owned (
      id integer primary key autoincrement, uid integer not null, kind text not null, ref integer not null, at integer not null,
      until integer not null, doc text not null, unique (uid, kind, ref)
    );
    create index lesson_owned_ref on lesson_owned (kind, ref);
    create view owned_lesson as
      select uid, ref as lesson, at, until from lesson_owned where kind = 'lesson'
      union all
      select uid, part.lesson, at, until from lesson_owned join lesson_series_part as part on part.series = ref where kind = 'series';

    create table lesson_progress (
      uid integer not null, section integer not null, lesson integer not null, at integer not null, seconds integer not null,
      ratio integer not null, primary key (uid, section)
    ) without rowid;
    create index lesson_progress_at on lesson_progress (uid, at);
    create index lesson_progress_section on lesson_progress (section);
    create index lesson_progress_lesson on lesson_progress (lesson, uid);
    create table study_day (uid integer not null, day integer not null, seconds integer not null, at integer not null, primary key (uid, day)) without rowid;
    create table lesson_interest (uid integer primary key, doc text not null);
  `,
  'lessons 2': `
    create table lesson_audience (circle text not null, ref integer not null, uid integer not null, primary key (circle, ref, uid)) without rowid;
    create index lesson_audience_uid on lesson_audience (uid);
    create table lesson_audience_size (circle text not null, ref integer not null, size integer not null, primary key (circle, ref)) without rowid;
    insert or ignore into lesson_audience select 'owner', lesson, uid from owned_lesson;
    insert or ignore into lesson_audience select 'learner', lesson, uid from owned_lesson union select 'learner', lesson, uid from lesson_progress;
    insert or ignore into lesson_audience select 'student', teacher, uid from lesson_audience join lesson on lesson.id = ref where circle = 'learner';
    insert into lesson_audience_size select circle, ref, count(*) from lesson_audience group by circle, ref;
  `,
  'practice positions 1': `
    alter table lesson_task add column position integer;
    create index lesson_task_position on lesson_task (position);
  `,
  'study totals 1': `
    create table study_total (uid integer primary key, seconds integer not null);
    insert into study_total select uid, sum(seconds) from study_day group by uid;
    create index study_total_seconds on study_total (seconds);
    create index study_day_seconds on study_day (day, seconds);
  `,
  // The plan that lasts for ever is the one that counts, and a link that the app can't open is no section of a course.
  'lessons 3': `
    update lesson set doc = json_set(doc, '$.plans', (
      select json_group_array(json_set(value, '$.isDefault', json(iif(value ->> '$.days' < 0, 'true', 'false')))) from json_each(doc, '$.plans')
    )) where exists (select 1 from json_each(doc, '$.plans') where value ->> '$.days' < 0);
    delete from lesson_progress where section in (select id from lesson_section where doc ->> '$.type' = 4);
    delete from lesson_section where doc ->> '$.type' = 4;
  `,
}
