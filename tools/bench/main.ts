import { existsSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'

/** Runs every *.bench.ts, or those whose name holds one of the words given. A folder among them is an older build to measure beside this one. */
const root = path.resolve(import.meta.dirname, '../..')
const isFolder = (word: string) => word.includes(path.sep) && existsSync(word)
const words = process.argv.slice(2).filter((word) => !isFolder(word))
const older = process.argv.slice(2).filter(isFolder).map((folder) => path.resolve(folder)).at(0)

interface Bench {
  bench(print: (line: string) => void, older?: string): Promise<void>
}

const files = ['src', 'service', 'tools']
  .flatMap((folder) => readdirSync(path.join(root, folder), { recursive: true, encoding: 'utf8' }).map((name) => path.join(folder, name)))
  .filter((file) => file.endsWith('.bench.ts') && !file.includes('node_modules'))
  .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
  .sort()

for (const file of files) {
  console.log(`\n${file}`)
  const { bench } = (await import(pathToFileURL(path.join(root, file)).href)) as Bench
  await bench((line) => console.log(`  ${line}`), older)
}
process.exit(0)
