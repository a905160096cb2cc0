import { readFileSync } from 'node:fs'
import path from 'node:path'
import { ensureBrowser } from './setup/browser.mjs'
import { ensureBuilt } from './setup/built.mjs'
import { ensureInstalled } from './setup/installed.mjs'
import { bin, root } from './setup/run.mjs'

const counts = { passed: 0, failed: 0 }

async function step(name, work) {
  const start = performance.now()
  try {
    await work()
    console.log(`✓ ${name} (${((performance.now() - start) / 1000).toFixed(1)} s)`)
  } catch (error) {
    console.log(`✗ ${name}: ${error.message}`)
    process.exitCode = 1
  }
}

/** Says nothing unless a test fails. */
async function vitest(args) {
  const report = path.join(root, 'node_modules/.cache/vitest-report.json')
  try {
    await bin('vitest', ['run', ...args, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`], { quiet: true })
  } finally {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'))
    counts.passed += numPassedTests
    counts.failed += numFailedTests
  }
}

try {
  await ensureInstalled()
  await ensureBrowser()
} catch (error) {
  console.error(error.message)
  process.exit(1)
}
await step('types', () => bin('vue-tsc', ['-b']))
await step('lint', () => bin('oxlint', ['--quiet']))
await step('unit tests', () => vitest([]))
await step('build', async () => {
  await ensureBuilt()
  await ensureBuilt('test')
})
await step('browser tests', () => vitest(['--config', 'e2e/vitest.config.ts']))
console.log(`${counts.passed} passed, ${counts.failed} failed`)
