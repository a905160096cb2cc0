import { existsSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Print } from './by-turns'

/**
 * Runs every *.bench.ts, or those whose name holds one of the words given. A folder among them is an older build: it is
 * measured beside this one, by those that can.
 */
const root = path.resolve(import.meta.dirname, '../..')
const isFolder = (word: string) => word.includes(path.sep) && existsSync(word)
const words = process.argv.slice(2).filter((word) => !isFolder(word))
const older = process.argv.slice(2).filter(isFolder).map((folder) => path.resolve(folder)).at(0)

interface Bench {
  /** It measures builds of the app, by turns with an older one. */
  comparesBuilds?: true
  bench(print: Print, older?: string): Promise<void>
}

const files = ['src', 'service', 'tools']
  .flatMap((folder) => readdirSync(path.join(root, folder), { recursive: true, encoding: 'utf8' }).map((name) => path.join(folder, name)))
  .filter((file) => file.endsWith('.bench.ts') && !file.includes('node_modules'))
  .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
  .sort()

const worse: string[] = []
for (const file of files) {
  const { bench, comparesBuilds } = (await import(pathToFileURL(path.join(root, file)).href)) as Bench
  if (older && !comparesBuilds) continue
  console.log(`\n${file}`)
  await bench((line, isWorse) => {
    console.log(`  ${line}`)
    if (isWorse) worse.push(line)
  }, older)
}
if (older) console.log(worse.length > 0 ? `\nWORSE than the older build:\n  ${worse.join('\n  ')}` : '\nNothing is worse than in the older build.')
process.exit(0)
