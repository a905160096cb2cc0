import { parseFenBoard } from '@/rules/fen'
import { escapeHtml } from '../../wire/html'
import type { CourseSource, SeriesSource } from '../courses/source'
import { drawBoard, square } from './plain-board'

export interface Drawing {
  width: number
  height: number
  svg: string
  /** Pixels for one of its own, where it is also shown large. */
  zoom?: number
}

/** Deep ones, on which light letters stand out; neighbours in a list differ. */
const grounds = ['#8c2f23', '#1f5a5e', '#7a4b1e', '#33517e', '#5d3a6b', '#3f6338', '#8a5a14', '#3d4852']

const groundOf = (id: number): string => grounds[id % grounds.length] ?? ''

/** A word on its ground, and a piece of board at the right that the ground runs out into. */
function scene({ width, height }: { width: number; height: number }, ground: string, { position, corner: [x, y] }: CourseSource['cover'], more: string): Drawing {
  const scale = height / (square * 4.9)
  const left = width - height * 0.82
  return {
    width, height,
    svg: `<defs><linearGradient id="run"><stop stop-color="${ground}"/><stop offset="1" stop-color="${ground}" stop-opacity="0"/></linearGradient></defs>
      <g transform="translate(${left} 0) scale(${scale}) translate(${-x * square} ${-y * square})">${drawBoard(parseFenBoard(position))}</g>
      <rect width="${left + 1}" height="${height}" fill="${ground}"/><rect x="${left}" width="${height * 0.3}" height="${height}" fill="url(#run)"/>${more}`,
  }
}

function words(text: string, { x, y, size, opacity = 1 }: { x: number; y: number; size: number; opacity?: number }): string {
  return `<text x="${x}" y="${y}" font-size="${size}" fill="#fff3dc" fill-opacity="${opacity}">${escapeHtml(text)}</text>`
}

/** Lists show it at a quarter of its size; where it starts a film, the middle is under the button. */
function cover(id: number, shown: CourseSource['cover'], small: string): Drawing {
  const { word } = shown
  const size = word.length > 3 ? 76 : word.length > 2 ? 98 : 118
  const drawing = scene({ width: 600, height: 350 }, groundOf(id), shown, `<rect x="40" y="128" width="60" height="6" rx="3" fill="#e6a817"/>
    ${words(small, { x: 38, y: 184, size: 28, opacity: 0.88 })}${words(word, { x: 36, y: 302, size })}`)
  return { ...drawing, zoom: 1.5 }
}

export function courseCover({ id, cover: shown, difficulty, teacher }: CourseSource): Drawing {
  return cover(id, shown, `${teacher.name} · ${difficulty}`)
}

export function seriesCover({ id, short, courses: [first], courses }: SeriesSource): Drawing {
  const { position, corner } = first?.cover ?? { position: '', corner: [0, 0] }
  return cover(id + 6, { word: short, position, corner }, `系列课 · ${courses.length}门`)
}

export function courseBanner({ id, title, cover, teacher, plans }: CourseSource): Drawing {
  const [name = '', more = ''] = title.split('：')
  return scene({ width: 1053, height: 450 }, groundOf(id), cover, `
    ${words(name, { x: 56, y: more ? 176 : 210, size: 78 })}${words(more, { x: 58, y: 262, size: 54, opacity: 0.92 })}
    <rect x="58" y="${more ? 306 : 262}" width="84" height="8" rx="4" fill="#e6a817"/>
    ${words(`${plans.length > 0 ? '' : '免费 · '}${teacher.name} · ${teacher.title}`, { x: 58, y: 388, size: 36, opacity: 0.85 })}`)
}
