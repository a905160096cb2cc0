import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { tablerFile } from './glyph'
import { stylesheet } from './stylesheet'

const root = path.resolve(import.meta.dirname, '../..')
writeFileSync(path.join(root, 'src/app/icons.css'), stylesheet())
// Minifying drops comments, so the licence travels as a file of its own.
writeFileSync(path.join(root, 'public/static/tabler-icons-license.txt'), tablerFile('LICENSE'))
