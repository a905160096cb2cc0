import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { courses, seriesList } from '../../service/lessons/courses/courses'
import { pieceLetters } from '../../service/lessons/drawing/plain-board'

// npm run titles: cuts the letters that the pictures of courses need out of the font Noto Serif CJK SC
// (SIL Open Font License). It needs Debian's fonts-noto-cjk and python3-fonttools.

const target = path.resolve(import.meta.dirname, '../../service/lessons/drawing/letters.otf')
const texts = [
  ...courses.flatMap(({ title, cover, teacher }) => [title, cover.word, teacher.name, teacher.title]),
  ...seriesList.map(({ short }) => short), ...Object.values(pieceLetters), '免费 · ',
]
const letters = path.join(tmpdir(), `letters-${process.pid}.txt`)
writeFileSync(letters, [...new Set(texts.join(''))].sort().join(''))
const font = execFileSync('fc-match', ['-f', '%{file}|%{index}', 'Noto Serif CJK SC:bold'], { encoding: 'utf8' })
const [file = '', index = ''] = font.split('|')
execFileSync('python3', [
  '-m', 'fontTools.subset', file, `--font-number=${index}`, `--text-file=${letters}`, `--output-file=${target}`,
  // Its names hold the licence.
  '--name-IDs=*', '--layout-features=', '--no-hinting', '--desubroutinize',
], { stdio: 'inherit' })
