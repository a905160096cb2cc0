/*
 * Compares the length of each stored film or sound with the total seconds of the scenes that its
 * section now gives.
 */
import { expect, test } from 'vitest'
import { courses } from '../../service/lessons/courses/courses'
import { findFilm } from '../../service/lessons/film'
import { scenesOf } from './scene'

test('each film and sound is that of its section as it is written now', () => {
  const sections = courses.flatMap(({ chapters }) => chapters.flatMap((chapter) => chapter.sections))
  const stale = sections.filter((section) => {
    if (section.kind !== 'video' && section.kind !== 'audio') return false
    const length = scenesOf(section).reduce((sum, { seconds }) => sum + seconds, 0)
    // A section without a film counts as length 0; a difference of up to one second passes.
    return Math.abs((findFilm(section.id)?.length ?? 0) - length) > 1
  })
  expect(stale.map(({ id, title }) => `${id} ${title}`), 'npm run films -- with their numbers draws them again').toEqual([])
})
