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

/** Of a board, from `corner` on. */
const seen = { files: 3, rows: 4 }

/** A ground, and a piece of board at the right: its pieces are whole, and leave room for buttons above them. */
function scene({ width, height }: { width: number; height: number }, ground: string, { position, corner: [x, y] }: CourseSource['cover'], more: string): Drawing {
  const side = height / 5
  const [left, top] = [width - side * 3.1, height - side * 4.1]
  const isSeen = (file: number, row: number) => file >= x && file < x + seen.files && row >= y && row < y + seen.rows
  const board = parseFenBoard(position).map((line, row) => line.map((letter, file) => (isSeen(file, row) ? letter : '')))
  const edge = left - side * 0.15
  return {
    width, height,
    svg: `<defs><linearGradient id="shade"><stop stop-color="#3a2413" stop-opacity=".4"/><stop offset="1" stop-color="#3a2413" stop-opacity="0"/></linearGradient></defs>
      <g transform="translate(${left} ${top}) scale(${side / square}) translate(${-x * square} ${-y * square})">${drawBoard(board)}</g>
      <rect x="${edge}" width="${side * 0.16}" height="${height}" fill="url(#shade)"/><rect width="${edge}" height="${height}" fill="${ground}"/>${more}`,
  }
}

function words(text: string, { x, y, size, opacity = 1 }: { x: number; y: number; size: number; opacity?: number }): string {
  return `<text x="${x}" y="${y}" font-size="${size}" fill="#fff3dc" fill-opacity="${opacity}">${escapeHtml(text)}</text>`
}

/** Lists show it at a quarter of its size, so there is nothing small on it. Below a short word the button that starts a film has room. */
function cover(id: number, shown: CourseSource['cover']): Drawing {
  const { word } = shown
  const lines = word.length > 3 ? [word.slice(0, 2), word.slice(2)] : [word]
  const size = word.length === 2 ? 140 : word.length === 3 ? 108 : 128
  const first = lines.length > 1 ? 157 : 215
  const title = lines.map((line, index) => words(line, { x: 20, y: first + index * size, size })).join('')
  return { ...scene({ width: 600, height: 350 }, groundOf(id), shown, `<g letter-spacing="-4">${title}</g>`), zoom: 1.5 }
}

export function courseCover({ id, cover: shown }: CourseSource): Drawing {
  return cover(id, shown)
}

export function seriesCover({ id, short, courses: [first] }: SeriesSource): Drawing {
  const { position, corner } = first?.cover ?? { position: '', corner: [0, 0] }
  return cover(id + 6, { word: short, position, corner })
}

export function courseBanner({ id, title, cover, teacher, plans }: CourseSource): Drawing {
  const [name = '', more = ''] = title.split('：')
  return scene({ width: 1053, height: 450 }, groundOf(id), cover, `
    ${words(name, { x: 56, y: more ? 176 : 210, size: 78 })}${words(more, { x: 58, y: 262, size: 54, opacity: 0.92 })}
    <rect x="58" y="${more ? 306 : 262}" width="84" height="8" rx="4" fill="#e6a817"/>
    ${words(`${plans.length > 0 ? '' : '免费 · '}${teacher.name} · ${teacher.title}`, { x: 58, y: 388, size: 36, opacity: 0.85 })}`)
}
