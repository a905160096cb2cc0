import type { PositionLessonRow, SectionRow } from '@/core/protocol/lessons'
import { wholeAddress } from '../core/addresses'
import { positionAfterMove, positionText, readPosition } from '../engine/position'
import { openingAt, openingOf } from '../library/openings'
import type { Operations, Service } from '../service'
import { oneOf, uid as readId, whole } from '../wire/input'
import { socketOps, type Call } from '../wire/registry'
import type { Section } from './course'

/** From a position to the courses that explain it. */
export function positionOperations({ lessonPositions, lessons, lessonView, playedGames }: Service): Operations {
  /** Each with the first of the chapters that were found. */
  function lessonRows(sections: readonly Section[], { address }: Call): PositionLessonRow[] {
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

  const chapterRow = ({ id, title }: Section): Pick<SectionRow, 'id' | 'title'> => ({ id, title })

  return {
    socket: socketOps({
      'tree.treeHandler.getQpzj': {
        who: 'user',
        run(call, { type, op, infoUid, lid, fen }) {
          const isOne = oneOf(type, ['all', 'l']) === 'l'
          const task = oneOf(op, ['getMoves', 'getLessonsByFen', 'getSectionsBylid'])
          const asked = whole(lid, { or: whole(infoUid, { or: 0 }) })
          if (task === 'getSectionsBylid' && !fen) return lessons.sectionsOf(asked).map(chapterRow)
          const position = readPosition(fen)
          if (task === 'getSectionsBylid') return lessonPositions.sectionsAt(position, asked).map(chapterRow)
          if (task === 'getLessonsByFen') return lessonRows(lessonPositions.sectionsAt(position, 0), call)
          return lessonPositions.moves(position, isOne ? asked : 0).map(({ move, nums }) => (
            { move, nums, result: { w: 0, h: 0, l: 0 }, kj: openingAt(positionText(positionAfterMove(position, move)))?.name ?? '' }
          ))
        },
      },
      'tree.treeHandler.getLessonsByCid': { who: 'any', run: (call, { cid }) => lessonRows(lessonPositions.sectionsOfOpening(readId(cid)), call) },
      'game.gameHandler.getGameEndInfo': {
        who: 'user',
        run(call, { chessid }) {
          const { fen, line } = playedGames.need(readId(chessid), call.uid)
          const found = lessonPositions.lessonsAlong(fen, line).map((lesson) => lessonView.row(lesson, call))
          return { lessonInfo: { lessonInfo: found, nameTotal: openingOf(fen, line)?.name ?? '' } }
        },
      },
    }),
  }
}
