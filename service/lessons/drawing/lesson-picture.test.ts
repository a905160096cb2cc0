/*
 * Makes sure that every course, series, teacher and category has its picture, and that the font
 * file beside the code has the letters drawn on covers and banners.
 */
import path from 'node:path'
import { Resvg } from '@resvg/resvg-js'
import { expect, test } from 'vitest'
import { categories } from '../categories'
import { courses, seriesList } from '../courses/courses'
import { courseBanner, courseCover, seriesCover } from './cover-drawing'
import { lessonPicture } from './lesson-picture'

test('whatever the learn tab shows has its picture', () => {
  const ids = {
    lesson: courses.map(({ id }) => id), banner: courses.map(({ id }) => id), teacher: courses.map(({ teacher }) => teacher.id),
    series: seriesList.map(({ id }) => id), category: [0, ...categories.flatMap(({ second }) => second.map(({ id }) => id))],
  }
  // A missing picture shows as null at once, so nothing has to be awaited.
  const missing = Object.entries(ids).flatMap(([kind, list]) => list.filter((id) => !lessonPicture(kind, id)).map((id) => `${kind} ${id}`))
  expect(missing).toEqual([])
  // Every plain object inherits `constructor`, so a kind has to be one of the table's own keys.
  expect([lessonPicture('lesson', 999), lessonPicture('constructor', 1)]).toEqual([null, null])
})

test('every letter on them is in their font', () => {
  const drawings = [...courses.flatMap((course) => [courseCover(course), courseBanner(course)]), ...seriesList.map(seriesCover)]
  const letters = new Set(drawings.flatMap(({ svg }) => [...svg.matchAll(/<text[^>]*>([^<]*)/g)].flatMap(([, text = '']) => [...text.replace(/\s/g, '')])))
  const font = { fontFiles: [path.join(import.meta.dirname, 'letters.otf')], loadSystemFonts: false }
  // System fonts are off, so a letter that leaves no box is taken as missing from the file.
  const isDrawn = (letter: string) => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><text y="8" font-family="Noto Serif CJK SC">${letter}</text></svg>`, { font }).getBBox()
  expect([...letters].filter((letter) => !isDrawn(letter))).toEqual([])
})
