/*
 * Turns the loosely typed stored record and the launch query into one typed network config with
 * defaults filled in. Query values override stored ones except for the locked keys, which are
 * filtered out before the merge. Nothing is cached, so a change in storage shows at the next call,
 * while a config already handed out stays as it was.
 */
import { positive, type PlainObject } from '@/core/json'
import { device, launchQuery } from '@/kit/device'
import { clientConfig } from '@/utils/client-config'
import { defaultTenant } from '@/utils/product'
import { parseLineList, type Line } from './server-lines'
import { readStoredConfig } from './stored-config'

export interface RuntimeNetworkConfig {
  useDemo: boolean
  /**
   * "" when no line is stored, trimmed otherwise.
   */
  connectorHost: string
  /** 0: no line yet. */
  connectorPort: number
  /** The other lines of the service, the own one among them. */
  qlcpTripleList: Line[]
  /** "": the transport chooses. */
  wsProtocol: 'ws' | 'wss' | ''
  socketPath: string
  /**
   * Split at commas with blanks dropped. The default applies only to a blank setting, so a lone
   * "," gives an empty list.
   */
  ioTransports: string[]
  ioSendMode: string
  loginType: string
  lessonUrl: string
  loginUrl: string
  signToken: string
  mobid: string
  osystem: string
  marketType: string
  appVersion: string
  /**
   * Taken from the launch query or the default tenant; a stored value is ignored.
   */
  uniacid: number
  platform: string
  system: string
  timeoutMs: number
  httpRequestTimeoutMs: number
  ioConnectTimeoutMs: number
  recognizeApiBase: string
  recognizeApiBaseFallback: string
}

/** What decides where requests go comes from storage alone: a link must not lead the app to another server. */
const queryLockedKeys = [
  ...['host', 'port', 'path', 'socketPath', 'connectorHost', 'connectorPort', 'connectorPath', 'wsProtocol', 'wsp'],
  ...['lessonUrl', 'loginUrl', 'recognizeApiBase', 'recognizeApiBaseFallback', 'signToken', 'mobid'],
  ...['qlcpTriple', 'qlcp_triple', 'qlcpPorts', 'qlcp_ports', 'qlcp'],
]

/** Built anew at every call from storage, the launch query and defaults. */
export function getRuntimeConfig(): RuntimeNetworkConfig {
  // A browser counts as no detected system, which makes `system` and `osystem` fall back to
  // "android".
  return buildRuntimeConfig(readStoredConfig(), launchQuery(), device.platform === 'web' ? '' : device.platform)
}

/**
 * Reads neither storage nor device itself, so the same arguments give the same config.
 */
export function buildRuntimeConfig(stored: PlainObject, query: PlainObject, detected: string): RuntimeNetworkConfig {
  // Names must match exactly. A new key that decides where requests go has to join the locked
  // list, or a link could set it.
  const allowed = Object.entries(query).filter(([key]) => !queryLockedKeys.includes(key))
  // The query comes last and wins. A blank query value also hides the stored one, so the setting
  // ends at its default.
  const merged: PlainObject = { ...stored, ...Object.fromEntries(allowed) }
  // The first key with text left after trimming wins, so the order of the keys is their priority.
  const text = (fallback: string, ...keys: string[]) =>
    keys.map((key) => String(merged[key] ?? '').trim()).find(Boolean) ?? fallback
  // A value that isn't positive is passed over for the next key, then the fallback: a `timeout` of
  // "x" gives 10000.
  const number = (fallback: number, ...keys: string[]) => keys.map((key) => positive(merged[key])).find(Boolean) ?? fallback

  const system = text(detected || 'android', 'system')
  // Lowercased, so "WSS" counts as "wss"; anything but the two schemes becomes "".
  const scheme = text('', 'wsProtocol', 'wsp').toLowerCase()
  const host = text('', 'host')
  return {
    useDemo: text('', 'demo').toLowerCase() === 'true',
    connectorHost: host,
    connectorPort: number(0, 'port'),
    qlcpTripleList: parseLineList(merged, host),
    wsProtocol: scheme === 'ws' || scheme === 'wss' ? scheme : '',
    socketPath: text('/socket.io', 'socketPath'),
    ioTransports: text('websocket,polling', 'ioTransports', 'io_transports').split(',').map((each) => each.trim()).filter(Boolean),
    ioSendMode: text('pinusBinarySend', 'ioSendMode'),
    loginType: text('yk', 'loginType'),
    lessonUrl: text('', 'lessonUrl'),
    loginUrl: text('', 'loginUrl'),
    signToken: text('', 'signToken'),
    mobid: text('', 'mobid'),
    osystem: text(detected || 'android', 'osystem', 'Osystem'),
    marketType: text('', 'marketType'),
    appVersion: text('1.0.0', 'version'),
    uniacid: positive(query.uniacid) || defaultTenant,
    platform: text('APP', 'platform'),
    system,
    timeoutMs: number(10_000, 'timeout'),
    httpRequestTimeoutMs: number(20_000, 'httpRequestTimeout', 'http_request_timeout'),
    ioConnectTimeoutMs: number(60_000, 'ioConnectTimeout', 'io_connect_timeout'),
    recognizeApiBase: text(clientConfig.recognizeApiBase, 'recognizeApiBase'),
    recognizeApiBaseFallback: text(clientConfig.recognizeApiBaseFallback, 'recognizeApiBaseFallback'),
  }
}

/**
 * Both parts are needed, since host and port are read independently and either may be missing.
 */
export function hasConnectorLine(config: RuntimeNetworkConfig): boolean {
  return config.connectorHost !== '' && config.connectorPort > 0
}

/** What the service calls a device of this system that names nothing better. */
export function platformFields(system: string): { osystem: string; marketType: string } {
  // Anything but exactly "ios", "" included, is treated as Android.
  return system === 'ios' ? { osystem: 'ios', marketType: 'ios' } : { osystem: 'android', marketType: 'direct' }
}
