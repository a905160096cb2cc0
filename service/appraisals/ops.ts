/*
 * Turns requests about ratings into calls on `appraisals`, for lessons, memberships and players
 * alike. The raw id is read first, then the helpers look up the rules of its kind in `things`: the
 * thing must exist, and the asker must have used it. The forms also refuse whoever has rated
 * already, while a submitted rating leaves that question to `appraisals.rate`. Lists are open to
 * anybody, and go out with whole addresses for the pictures of the raters.
 */
import type { EvaluationRow, Evaluations, NewEvaluation } from '@/core/protocol/comments'
import { errnoNoRight } from '@/core/protocol/errno'
import type { PageQuery } from '@/core/protocol/page-query'
import { wholeAddress } from '../core/addresses'
import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, page, text, uid as readId, whole, type Asked } from '../wire/input'
import { apiOps, type Call } from '../wire/registry'
import type { RatedKind } from './appraisals'
import { ratedThings } from './rated-things'

const psize = 10
const longestText = 200
/** The number that its list shows. */
const scores = { vip: 'good', player: 'mean' } as const

export function appraisalOperations(service: Service): Operations {
  const { appraisals, lessons } = service
  const things = ratedThings(service)

  /** What he is about to rate. */
  function toRate(call: Call, kind: RatedKind, id: number) {
    // Comes before the question of use, so that an unknown id is answered as not found and not as
    // a missing right.
    const thing = things[kind].need(id, call)
    if (!things[kind].isKnownTo(call.uid, id)) throw refuse(things[kind].first, errnoNoRight)
    return thing
  }

  function firstRating(call: Call, kind: RatedKind, id: number) {
    const thing = toRate(call, kind, id)
    // The forms stop here, before he writes anything. Unlike a submitted rating, a form has no
    // harmless repeat: one rating of any content is enough to refuse it.
    if (appraisals.hasRated(call.uid, kind, id)) throw refuse('您已评价过，不能再次评价')
    return thing
  }

  function rate(call: Call, kind: RatedKind, id: number, body: Asked<NewEvaluation>): null {
    // Not `firstRating`: that would also refuse a repeat whose first answer got lost.
    // `appraisals.rate` lets the same grade and words pass without a second row, and refuses
    // different ones.
    toRate(call, kind, id)
    appraisals.rate(call.uid, kind, id, { grade: whole(body.grade, { min: 1, max: 5 }), content: text(body.content, longestText) })
    return null
  }

  // Takes the call once and returns the function for `map`. The type parameter keeps further
  // fields of a row, such as the `lessonid` that the list of a teacher needs afterwards.
  const shown = ({ address }: Call) => <Row extends EvaluationRow>(row: Row): Row => ({ ...row, avatar: wholeAddress(row.avatar, address) })

  function list(call: Call, kind: keyof typeof scores, id: number, body: Asked<PageQuery>): Evaluations {
    const { uid } = call
    // Holds both numbers, of which `scores` picks one by kind. Grades of 5, 4 and 3 give a
    // membership 2 / 3, its share of good ones, but a player 4, the mean.
    const tally = appraisals.tally(kind, id)
    // A visitor without a login has no uid above 0 and counts as one who hasn't rated. Whether he
    // may is then up to `isKnownTo`.
    const evaluated = uid > 0 && appraisals.hasRated(uid, kind, id)
    return {
      list: appraisals.page(kind, id, page(body, psize)).map(shown(call)),
      total: tally.total,
      score: tally[scores[kind]],
      canEvaluate: !evaluated && things[kind].isKnownTo(uid, id) ? 1 : 0,
      evaluated: evaluated ? 1 : 0,
    }
  }

  /** The teacher's word to what somebody thinks of his lesson; "" takes it back. */
  function answer({ uid }: Call, body: { lessonid: unknown; id: unknown }, reply: string): null {
    const lesson = lessons.need(readId(body.lessonid))
    // A lesson whose teacher isn't found gives undefined here, which equals no uid, so nobody can
    // reply to it.
    if (lessons.teacher(lesson.teacher)?.uid !== uid) throw refuse('只有课程讲师可以回复', errnoNoRight)
    // The row must match the lesson as well as its own id. A teacher who sends his own lesson with
    // the id of a rating from elsewhere gets a refusal, not access to that rating.
    appraisals.answer('lesson', lesson.id, readId(body.id), reply)
    return null
  }

  return {
    api: apiOps({
      'lesson/getEvaluateList': { who: 'any', run: (call, body) => appraisals.page('lesson', readId(body.id), page(body, psize)).map(shown(call)) },
      'teacher/getEvaluateList': {
        who: 'any',
        run(call, body) {
          const taught = lessons.ofTeacher(readId(body.id)).map(({ id }) => id)
          // One page runs over all his lessons together, newest first, so a lesson with many
          // ratings may fill it alone. Without lessons the list is empty.
          const rows = appraisals.ofLessons(taught, page(body, psize)).map(shown(call))
          return rows.map((row) => ({ ...row, bookname: lessons.need(row.lessonid).bookname }))
        },
      },
      'evaluate/init': {
        who: 'user',
        run(call, { lessonid }) {
          const { name: bookname, cover, price } = firstRating(call, 'lesson', readId(lessonid))
          return { bookname, images: cover, price }
        },
      },
      'evaluate/submit': { who: 'user', mostAnHour: 100, run: (call, body) => rate(call, 'lesson', readId(body.lessonid), body) },
      'evaluate/reply': { who: 'user', run: (call, body) => answer(call, body, needed(body.reply, longestText)) },
      'evaluate/delete': { who: 'user', run: (call, body) => answer(call, body, '') },
      'vip/evaluateList': { who: 'any', run: (call, body) => list(call, 'vip', readId(body.level_id), body) },
      'player/evaluateList': { who: 'any', run: (call, body) => list(call, 'player', readId(body.playerid), body) },
      'vip/evaluateInit': {
        who: 'user',
        run(call, { level_id }) {
          const { name, cover, price } = firstRating(call, 'vip', readId(level_id))
          return { level_id: readId(level_id), level_name: name, cover, price }
        },
      },
      'player/evaluateInit': {
        who: 'user',
        run(call, { playerid }) {
          const { name, cover, level } = firstRating(call, 'player', readId(playerid))
          return { playerid: readId(playerid), playername: name, cover, level }
        },
      },
      'vip/evaluateSubmit': { who: 'user', mostAnHour: 100, run: (call, body) => rate(call, 'vip', readId(body.level_id), body) },
      'player/evaluateSubmit': { who: 'user', mostAnHour: 100, run: (call, body) => rate(call, 'player', readId(body.playerid), body) },
    }),
  }
}
