import { isPlainObject, positive, record, type PlainObject } from '@/core/json'

/** A game server's address. */
export interface Line {
  host: string
  port: number
}

/** Reads "host:port,host:port"; what is no line is left out. */
export function parseHostPortList(value: unknown): Line[] {
  if (typeof value !== 'string') return []
  return value.split(',').flatMap((item) => {
    const colon = item.lastIndexOf(':')
    return colon < 0 ? [] : toLine(item.slice(0, colon), item.slice(colon + 1))
  })
}

export function writeHostPortList(lines: readonly Line[]): string {
  return lines.map(({ host, port }) => `${host}:${port}`).join(',')
}

/** The candidate lines of a runtime record: a list of lines, or three ports of one host. */
export function parseLineList(record: PlainObject, host: string): Line[] {
  const listed = parseHostPortList(record.qlcpTriple || record.qlcp_triple)
  if (listed.length > 0) return listed
  const port = positive(record.port) || positive(record.connectorPort)
  if (!host.trim() || !port) return []
  const ports = String(record.qlcpPorts || record.qlcp_ports || '').split(',').map(positive).filter(Boolean)
  return (ports.length >= 3 ? ports.slice(0, 3) : [port, port, port]).map((each) => ({ host: host.trim(), port: each }))
}

/** The same user always lands on the same line, so that the servers share the load. */
export function pickLineForUid(lines: readonly Line[], uid: unknown): Line | null {
  const number = Math.floor(Number(uid))
  return lines[number >= 0 ? number % lines.length : 0] ?? null
}

export function userLineFirst(lines: readonly Line[], uid: unknown): Line[] {
  const own = pickLineForUid(lines, uid)
  return own ? [own, ...lines.filter((line) => line !== own)] : []
}

/** The line text of a discovery answer, "" when it carries none. */
export function discoveredLineText(data: PlainObject): string {
  const texts = [data.qlcpTriple, data.qlcp_triple, data.qlcp, data.ws_qlcp, data.wsQlcp]
  const text = texts.find((each) => typeof each === 'string' && each.includes(':'))
  return typeof text === 'string' ? text : writeHostPortList(fromRows(data.ws_servers))
}

/**
 * The lines that a getWsServer answer chooses: a text of lines, or an index into those that are known.
 * Pages prefer the lines that the server keeps for browsers.
 */
export function selectWsServers(reply: unknown, known: readonly Line[], preferWebField: boolean): Line[] {
  const data = dataOf(reply)
  const servers = data.servers
  if (isPlainObject(servers)) {
    const web = preferWebField ? parseHostPortList(servers.web) : []
    return web.length > 0 ? web : parseHostPortList(servers.qlcp)
  }
  if (typeof servers !== 'number' && !/^\s*[+-]?\d+\s*$/.test(typeof servers === 'string' ? servers : '')) return []
  const candidates = known.length > 0 ? known : extractWsServerList(reply, preferWebField)
  const index = Math.min(Math.max(Math.floor(Number(servers)) || 0, 0), candidates.length - 1)
  return candidates.slice(index, index + 1)
}

/** Every place of a getWsServer answer where lines have been seen. */
function extractWsServerList(reply: unknown, preferWebField: boolean): Line[] {
  const data = dataOf(reply)
  const servers = record(data.servers)
  const texts = [
    ...(preferWebField ? [data.web, data.webTriple, data.web_triple, servers.web] : []),
    ...[data.qlcp, data.qlcpTriple, data.qlcp_triple, data.qlcpList, data.qlcp_list],
    ...[data.wsServer, data.ws_server, data.game_ws, servers.qlcp],
  ]
  for (const text of texts) {
    const lines = parseHostPortList(text)
    if (lines.length > 0) return lines
  }
  return fromRows([data.ws_servers, data.ws_list, data.server_list, data.game_ws_list].find(Array.isArray))
}

function fromRows(rows: unknown): Line[] {
  if (!Array.isArray(rows)) return []
  return rows.filter(isPlainObject).flatMap((row) => toLine(row.host ?? row.ip ?? row.domain ?? row.hostname, row.port ?? row.p))
}

export function toLine(host: unknown, port: unknown): Line[] {
  const name = String(host ?? '').trim()
  return name && positive(port) ? [{ host: name, port: positive(port) }] : []
}

function dataOf(reply: unknown): PlainObject {
  return record(record(reply).data)
}
