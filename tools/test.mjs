/*
 * Runs the project's checks, prints a line for each and ends with the test totals. A failed check
 * sets the exit code but lets the others finish, while failed preparation stops everything at
 * once. Both test runs add to the same counts.
 */
import { existsSync, readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { ensureBrowser } from './setup/browser.mjs'
import { ensureBuilt } from './setup/built.mjs'
import { ensureInstalled } from './setup/installed.mjs'
import { bin, root } from './setup/run.mjs'

const counts = { passed: 0, failed: 0 }

/**
 * Turns a rejection into `false`, so `Promise.all` below waits for all four steps.
 */
async function step(name, work) {
  const start = performance.now()
  try {
    await work()
    console.log(`✓ ${name} (${((performance.now() - start) / 1000).toFixed(1)} s)`)
    return true
  } catch (error) {
    console.log(`✗ ${name}: ${error.message}`)
    process.exitCode = 1
    return false
  }
}

/** Says nothing unless a test fails. */
async function vitest(name, args = []) {
  const report = path.join(root, `node_modules/.cache/vitest-${name}.json`)
  // An old report would be counted again if this run died before writing its own.
  rmSync(report, { force: true })
  try {
    await bin('vitest', ['run', ...args, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`], { quiet: true })
  } finally {
    // Reached after a rejection too, which then goes on to `step`.
    if (existsSync(report)) {
      const { numPassedTests, numFailedTests, success } = JSON.parse(readFileSync(report, 'utf8'))
      counts.passed += numPassedTests
      // A file that can't even begin counts as one.
      counts.failed += success ? 0 : Math.max(1, numFailedTests)
    }
  }
}

try {
  await ensureInstalled()
  await ensureBrowser()
} catch (error) {
  console.error(error.message)
  process.exit(1)
}
const [isBuilt] = await Promise.all([
  step('build', () => Promise.all([ensureBuilt(), ensureBuilt('test')])),
  step('types', () => bin('vue-tsc', ['-b'], { quiet: true })),
  step('lint', () => bin('oxlint', ['--quiet'], { quiet: true })),
  step('unit tests', () => vitest('unit')),
])
// Without a build these are skipped and add nothing to the counts.
if (isBuilt) await step('browser tests', () => vitest('browser', ['--config', 'e2e/vitest.config.ts']))
console.log(`${counts.passed} passed, ${counts.failed} failed`)
