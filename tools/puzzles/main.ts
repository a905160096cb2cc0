import { availableParallelism } from 'node:os'
import { chooseLevels } from './choice'
import { harvest } from './harvest'
import { Pool } from './pool'
import { writeTables } from './table-files'

// npm run puzzles [minutes] [workers]: looks for puzzles, then writes the tables from the best found so far
const [minutes = '90', workers = String(availableParallelism())] = process.argv.slice(2)
const pool = new Pool('.cache/puzzles/puzzles.jsonl')
await harvest(pool, Number(workers), Number(minutes))
writeTables(chooseLevels(pool.puzzles))
