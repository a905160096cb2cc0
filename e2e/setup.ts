/*
 * Keeps evidence of failed tests, and calls closeAll after the last.
 */
import { afterAll, afterEach } from 'vitest'
import { closeAll, keepEvidence } from './app'

afterEach(async ({ task }) => {
  if (task.result?.state === 'fail') await keepEvidence(task.name)
})
afterAll(closeAll)
