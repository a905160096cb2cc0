import { isPlainObject, parseJsonText, type PlainObject } from '@/core/json'
import { device } from '@/kit/device'
import { clientConfig } from '@/utils/client-config'
import { defaultTenant } from '@/utils/product'
import { stored, type StoredValue } from '@/utils/stored'
import { netLog } from './net-log'
import { discoveredLineText, toLine, writeHostPortList, type Line } from './server-lines'

/** As they stand: an object, or its text. The older one is read where the other is missing. */
const config = stored('wssRuntimeConfig', { read: (value) => value })
const olderConfig = stored('migrateRuntimeConfig', { read: (value) => value })

/** Belong to one environment: they go when the app is pointed at another discovery service. */
const envStampedKeys = ['lessonUrl', 'loginUrl', 'host', 'port', 'qlcpTriple', 'qlcp_triple', 'qlcp']

/** Game servers that no longer exist. */
const retiredLines: readonly Line[] = []

/** What the device remembers of its servers; {} when there is nothing readable. */
export function readStoredConfig(): PlainObject {
  const record = [config, olderConfig].map((each) => parseJsonText(each.read())).find(isPlainObject)
  return record ?? {}
}

function changeStoredConfig(change: PlainObject): boolean {
  return config.write({ ...readStoredConfig(), ...change, envStamp: clientConfig.discoverUrl })
}

/** The first line is the one to dial, the list its candidates. */
export function storeChosenLines(lines: readonly Line[]): void {
  const [first] = lines.flatMap(({ host, port }) => toLine(host, port))
  if (!first) return
  changeStoredConfig({ ...first, ...(lines.length > 1 && { qlcpTriple: writeHostPortList(lines) }) })
}

/** Keeps the lines that a discovery answer carries; whether it did. */
export function mergeDiscoveredLines(data: PlainObject): boolean {
  const qlcpTriple = discoveredLineText(data)
  return qlcpTriple !== '' && changeStoredConfig({ qlcpTriple })
}

export function hasStoredLines(): boolean {
  const { qlcpTriple, qlcp_triple, qlcp } = readStoredConfig()
  return [qlcpTriple, qlcp_triple, qlcp].some((text) => typeof text === 'string' && text.includes(':'))
}

/** Forgets retired lines and what another environment left behind. */
export function dropStaleLines(retired = retiredLines): void {
  for (const each of [config, olderConfig]) {
    const record = parseJsonText(each.read())
    if (!isPlainObject(record)) continue
    const old = toLine(record.host, record.port)[0]
    if (old && retired.some(({ host, port }) => host === old.host.toLowerCase() && port === old.port)) {
      each.write(without(record, ['host', 'port']))
    }
    dropOtherEnvironment(each, record)
  }
}

function dropOtherEnvironment(place: StoredValue<unknown>, record: PlainObject): void {
  const stamped = envStampedKeys.some((each) => String(record[each] ?? '').trim() !== '')
  if (!stamped || String(record.envStamp ?? '') === clientConfig.discoverUrl) return
  netLog('[envstamp] 环境戳不匹配，清除网络根键', { stamp: record.envStamp, discover: clientConfig.discoverUrl })
  place.write({ ...without(record, envStampedKeys), envStamp: clientConfig.discoverUrl })
}

function without(record: PlainObject, keys: readonly string[]): PlainObject {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key)))
}

/** Writes the device's own facts into the stored record, or the defaults when there is none. */
export function normalizeStoredRuntimeConfig(): void {
  const system = device.platform === 'ios' ? 'ios' : 'android'
  const native = device.runtime === 'app' && {
    marketType: resolveMarketType(system),
    ...(device.appVersion && { version: device.appVersion }),
  }
  const facts = { uniacid: defaultTenant, platform: 'APP', system, ...native }
  const record = [config, olderConfig].map((each) => each.read()).find((value) => value !== undefined)
  const known = isPlainObject(record) ? record : launchDefaults
  config.write({ ...known, ...facts, ...(known.mobid === retiredMobid && { mobid: '' }) })
}

const retiredMobid = 'p4-ypjkn-uhpg'

/** The scheme stays out: the transport chooses it, and a service without a certificate stays reachable. */
const launchDefaults: PlainObject = {
  demo: false,
  loginMode: 'httpFirst',
  socketPath: '/socket.io',
  ioSendMode: 'pinusBinarySend',
  timeout: 10_000,
  trace: true,
  mobid: '',
  mobile: '',
}

/** Where the app was installed from. */
export function resolveMarketType(system: string): string {
  if (system === 'ios') return 'ios'
  const channel = device.channel.trim().toLowerCase()
  return channel === 'yyb' ? 'tencent' : channel || 'direct'
}
