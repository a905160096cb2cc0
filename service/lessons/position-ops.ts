/*
 * Answers three socket calls that lead to courses: from a board position, from an opening and from
 * a game that was played. Each call gets sections from `lessonPositions` (or, without a position,
 * from `lessons`) and then shapes them with one of the helpers. `lessonRows` makes a row per
 * course with a count of its sections, `offers` picks a few courses to show after a game, and
 * `chapterRow` keeps just id and title.
 */
import type { GameLessonRow, PositionLessonRow, SectionRow } from '@/core/protocol/lessons'
import type { LessonTree, LessonTreeQuery } from '@/core/protocol/trees'
import { positionAfter } from '@/rules/position'
import { wholeAddress } from '../core/addresses'
import { readPosition } from '../engine/position'
import { openingAt, openingOf } from '../trees/openings'
import type { Operations, Service } from '../service'
import { entryOf, uid as readId, whole } from '../wire/input'
import { socketOps, type Call } from '../wire/registry'
import type { Section } from './course'

const mostOffered = 3

/** From a position to the courses that explain it. */
export function positionOperations({ lessonPositions, lessons, lessonView, playedGames, possessions }: Service): Operations {
  /** Each with the first of the chapters that were found. */
  function lessonRows(sections: readonly Section[], { address }: Call): PositionLessonRow[] {
    // A `Set` keeps the order in which courses first turn up, so the rows follow the order of the
    // sections. `own` below therefore holds at least one section; a chapter that can't be found
    // gives `cid` 0 and an empty title.
    return [...new Set(sections.map(({ lesson }) => lesson))].map((id) => {
      const { bookname, images, teacher, chapters } = lessons.need(id)
      const own = sections.filter(({ lesson }) => lesson === id)
      const chapter = chapters.find((one) => one.id === own[0]?.chapter)
      return {
        id, cid: chapter?.id ?? 0, bookname, ctitle: chapter?.title ?? '', images: wholeAddress(images, address), teacher: lessons.needTeacher(teacher).name,
        nums: own.length,
      }
    })
  }

  /** One section of each lesson; first those that the user may watch now. */
  function offers(sections: readonly Section[], call: Call): GameLessonRow[] {
    // As numbers, true comes before false here. The sort is stable, so sections of equal standing
    // keep the order in which they were found.
    const opens = (section: Section) => Number(possessions.mayWatch(call.uid, section))
    const sorted = [...sections].sort((a, b) => opens(b) - opens(a))
    // This has to follow the sort: if a course has a closed section and then an open one, the open
    // one has moved ahead and is the one kept for `sid`.
    const firstOfEach = sorted.filter(({ lesson }, index) => sorted.findIndex((one) => one.lesson === lesson) === index)
    return firstOfEach.slice(0, mostOffered).map(({ id, lesson }) => ({ ...lessonView.row(lessons.need(lesson), call), sid: id }))
  }

  const chapterRow = ({ id, title }: Section): Pick<SectionRow, 'id' | 'title'> => ({ id, title })

  return {
    socket: socketOps({
      'tree.treeHandler.getQpzj': {
        who: 'user',
        run(call, { type, op, infoUid, lid, fen }) {
          // `infoUid` counts only when `lid` gives no whole number, and 0 remains when neither
          // does. Type `all` also comes to 0, which sets no limit to one course.
          const asked = whole(lid, { or: whole(infoUid, { or: 0 }) })
          const lessonsOf: Readonly<Record<LessonTree, number>> = { all: 0, l: asked }
          const among = entryOf(lessonsOf, type)
          // These are functions so that just the chosen one runs; a call for the sections of a
          // course may then come without `fen`, which the others read at once.
          const answers = {
            getMoves() {
              const position = readPosition(fen)
              return lessonPositions.moves(position, among).map(({ move, nums }) => (
                { move, nums, result: { w: 0, h: 0, l: 0 }, kj: openingAt(positionAfter(position, move))?.name ?? '' }
              ))
            },
            getLessonsByFen: () => lessonRows(lessonPositions.sectionsAt(readPosition(fen), 0), call),
            getSectionsBylid: () => (fen ? lessonPositions.sectionsAt(readPosition(fen), asked) : lessons.sectionsOf(asked)).map(chapterRow),
          } satisfies Record<LessonTreeQuery['op'], () => unknown>
          return entryOf(answers, op)()
        },
      },
      'tree.treeHandler.getLessonsByCid': { who: 'any', run: (call, { cid }) => lessonRows(lessonPositions.sectionsOfOpening(readId(cid)), call) },
      'game.gameHandler.getGameEndInfo': {
        who: 'user',
        run(call, { chessid }) {
          const { fen, line } = playedGames.need(readId(chessid), call.uid)
          return { lessonInfo: { lessonInfo: offers(lessonPositions.sectionsAlong(fen, line), call), nameTotal: openingOf(fen, line)?.name ?? '' } }
        },
      },
    }),
  }
}
