/*
 * Draws the pictures of courses, series, teachers and categories as PNGs. `drawings` leads from a
 * kind to the function that makes the inner SVG for a number, or null; `lessonPicture` puts a root
 * with size and font around it, has resvg render it and keeps the result for the next call.
 */
import path from 'node:path'
import { renderAsync } from '@resvg/resvg-js'
import { isKeyOf } from '@/core/json'
import { categories } from '../categories'
import { courses, seriesList } from '../courses/courses'
import { courseBanner, courseCover, seriesCover, type Drawing } from './cover-drawing'
import type { PictureKind } from '../pictures'
import { drawPiece } from './plain-board'
import { teacherPortrait } from './teacher-drawing'

const letters = path.join(import.meta.dirname, 'letters.otf')

/** The piece that stands for a family of courses. */
const signs: Readonly<Record<string, string>> = {
  中炮对屏风马: 'N', 中炮对顺炮: 'C', 飞相局: 'B', 基本杀法: 'k', 战术组合: 'n', 单车残局: 'R', 炮兵残局: 'c',
}

function categorySign(id: number): Drawing | null {
  const name = categories.flatMap(({ second }) => second).find((family) => family.id === id)?.name
  const sign = id === 0 ? 'K' : signs[name ?? '']
  // The shadow of a piece reaches 49 units below its centre; at 54/44 that is about 60 pixels, so
  // a centre at 57 ends it at 117 of 120.
  return sign ? { width: 120, height: 120, svg: drawPiece(sign, { x: 60, y: 57, radius: 54 }) } : null
}

const drawings: Readonly<Record<PictureKind, (id: number) => Drawing | null>> = {
  lesson: (id) => drawingOf(courses, id, courseCover),
  series: (id) => drawingOf(seriesList, id, seriesCover),
  banner: (id) => drawingOf(courses, id, courseBanner),
  teacher: teacherPortrait,
  category: categorySign,
}

function drawingOf<Source extends { id: number }>(sources: readonly Source[], id: number, draw: (source: Source) => Drawing): Drawing | null {
  const source = sources.find((one) => one.id === id)
  return source ? draw(source) : null
}

/**
 * Promises are kept, not finished pictures, so calls that come during a rendering share it.
 * Numbers without a picture leave no entry.
 */
const drawn = new Map<string, Promise<Buffer>>()

/** A picture of the courses as a PNG, drawn when it is first asked for; null when there is none. */
export function lessonPicture(kind: string, id: number): Promise<Buffer> | null {
  const key = `${kind} ${id}`
  const known = drawn.get(key)
  if (known) return known
  const drawing = isKeyOf(drawings, kind) ? drawings[kind](id) : null
  if (!drawing) return null
  const { width, height, svg, zoom = 1 } = drawing
  const whole = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="Noto Serif CJK SC" font-weight="700">${svg}</svg>`
  const font = { fontFiles: [letters], loadSystemFonts: false, defaultFontFamily: 'Noto Serif CJK SC' }
  // A zoom of 1.5 makes a 600 by 350 cover 900 by 525 pixels.
  const picture = renderAsync(whole, { fitTo: { mode: 'zoom', value: zoom }, font }).then((image) => image.asPng())
  drawn.set(key, picture)
  return picture
}
