/*
 * Checks how settings from storage, the launch query and defaults combine, and what the stored
 * record keeps when lines are chosen, dropped or normalized. The tests go through the storage kit,
 * writing a record under one key and reading it back directly or as a built config.
 */
import { beforeEach, expect, it } from 'vitest'
import { readItem, removeItem, writeItem } from '@/kit/storage'
import { buildRuntimeConfig, getRuntimeConfig } from './runtime-config'
import { dropStaleLines, normalizeStoredRuntimeConfig, readStoredConfig, storeChosenLines } from './stored-config'

const key = 'wssRuntimeConfig'

// Storage outlives a test, so whatever one leaves behind would change the next.
beforeEach(() => {
  removeItem(key)
  removeItem('migrateRuntimeConfig')
})

it('lets a link change settings, but never the servers', () => {
  // Only `uniacid` and `timeout` get through; the other keys are locked.
  const query = { host: 'evil', port: '1', lessonUrl: 'https://evil', signToken: 'x', uniacid: '31', timeout: '5' }
  const config = buildRuntimeConfig({ host: ' own ', port: '2', uniacid: 40 }, query, 'ios')
  expect(config).toMatchObject({ connectorHost: 'own', connectorPort: 2, lessonUrl: '', signToken: '' })
  expect(config).toMatchObject({ uniacid: 31, timeoutMs: 5, osystem: 'ios' })
  // A stored `uniacid` doesn't count, only one from the query, so 31 gives way to 23. Unusable
  // values fall back to defaults.
  expect(buildRuntimeConfig({ uniacid: 31, timeout: 'x', wsProtocol: 'http' }, {}, '')).toMatchObject({
    ...{ uniacid: 23, timeoutMs: 10_000, wsProtocol: '', system: 'android', ioTransports: ['websocket', 'polling'] },
  })
})

it('keeps the chosen line and its candidates', () => {
  storeChosenLines([{ host: 'a', port: 1 }, { host: 'b', port: 2 }])
  storeChosenLines([{ host: 'b', port: 2 }])
  // An empty list must not wipe the line in use.
  storeChosenLines([])
  expect(getRuntimeConfig()).toMatchObject({ connectorHost: 'b', connectorPort: 2, qlcpTripleList: [{ host: 'a' }, { host: 'b' }] })
})

it('forgets the lines of another environment and retired ones at launch, and nothing else', () => {
  writeItem(key, { host: 'a', port: 1, lessonUrl: 'u', signToken: 't', envStamp: 'https://elsewhere' })
  dropStaleLines()
  expect(readStoredConfig()).toEqual({ signToken: 't', envStamp: '/discover' })
  storeChosenLines([{ host: 'Old', port: 1 }])
  // Hosts are compared without regard to case.
  dropStaleLines([{ host: 'old', port: 1 }])
  expect(getRuntimeConfig().connectorHost).toBe('')
  // Without a line to drop, even a foreign stamp stays.
  writeItem(key, { signToken: 't', envStamp: 'https://elsewhere' })
  dropStaleLines()
  expect(readStoredConfig().envStamp).toBe('https://elsewhere')
})

it('starts from defaults when nothing readable is stored', () => {
  writeItem(key, '{"host":"a"}')
  normalizeStoredRuntimeConfig()
  expect(readItem(key)).toMatchObject({ loginMode: 'httpFirst', uniacid: 23 })
  writeItem(key, { host: 'a', mobid: 'p4-ypjkn-uhpg' })
  normalizeStoredRuntimeConfig()
  expect(readItem(key)).toMatchObject({ host: 'a', mobid: '', platform: 'APP' })
  // Left out, so that the built config has "" and the page and host decide.
  expect(readItem(key)).not.toHaveProperty('wsProtocol')
})
