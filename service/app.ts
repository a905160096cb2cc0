import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { capabilities } from './capabilities'
import { serviceAddress } from './core/addresses'
import { ServiceClock, type MovableClock } from './core/clock'
import { atomically, openCore } from './core/core'
import type { Random } from './core/random'
import { runSeeds, steps } from './database'
import { Arrivals } from './dev/arrivals'
import { Faults } from './dev/faults'
import { devOperations } from './dev/ops'
import type { Engine } from './engine/search'
import { readBase } from './library/base-files'
import { enginesForRooms } from './rooms/situation'
import { buildService, type Operations, type Service } from './service'
import type { Settings } from './settings'
import { apiHandler } from './wire/api'
import { appHandler } from './wire/files'
import { Intake } from './wire/intake'
import { Registry } from './wire/registry'
import { openSocketServer } from './wire/socket'
import { Turns } from './wire/turns'
import { notFound, webListener, type WebHandlers } from './wire/web'

export interface RunningService {
  url: string
  /** The operations that nobody has built yet. */
  missing: string[]
  /** Gets ready for the first game against the computer, so that it begins at once. */
  prepare(): void
  close(): Promise<void>
}

export interface ServiceOptions {
  clock?: MovableClock
  random?: Random
  /** Opens an engine; tests have one with fixed answers. */
  engine?: () => Engine
}

const connectionsCheckingInterval = 5_000
/** So long a client may use a connection again. It saves phones the handshake, and a slow one isn't cut off as it begins to ask. */
const longestPause = 65_000

/** Starts the whole service on one port. */
export async function createService(settings: Settings, { clock, random, engine }: ServiceOptions = {}): Promise<RunningService> {
  const ownClock = new ServiceClock()
  const time = clock ?? ownClock
  const core = openCore(settings, steps, time, random)
  const { store, disk, connections } = core
  const service = buildService(core, engine)
  runSeeds(service)
  for (const { resume } of capabilities) if (resume) atomically(service, () => resume(service))

  const registry = new Registry(store, connections, time, disk)
  const turns = new Turns()
  const intake = new Intake(systemClock)
  const faults = new Faults()
  const operations = capabilities.map((capability) => capability.operations(service))
  if (settings.dev) operations.push(openDevHelpers(service, registry, faults, operations))
  for (const { socket = {}, api = {} } of operations) {
    registry.add(socket)
    registry.add(api)
  }

  let port = settings.port
  const addressFor = (host: string | undefined): string => serviceAddress({ ...settings, port }, host)
  const web: WebHandlers = Object.assign({}, ...operations.map((one) => one.web), {
    '/api': apiHandler({ registry, settings, turns, checkLogin: (uid, token) => service.accounts.checkLogin(uid, token) }),
  })
  const app = settings.appDist ? appHandler(settings.appDist) : notFound
  const server = createServer(
    { headersTimeout: settings.longestSilence, keepAliveTimeout: longestPause, connectionsCheckingInterval },
    webListener(web, app, addressFor, intake),
  )
  const sockets = openSocketServer(server, { clock: time, registry, connections, intake, turns, addressFor, swallows: (push) => faults.take(push) !== null })

  async function close(): Promise<void> {
    // Cuts the transports: the apps take it for a lost line and come back.
    server.close()
    server.closeAllConnections()
    await sockets.close()
    ownClock.stop()
    service.engines.close()
    service.analysts.close()
    service.photoReader.close()
    service.endings.close()
    store.close()
  }

  try {
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(settings.port, settings.host, resolve)
    })
  } catch (error) {
    store.close()
    throw error
  }
  port = (server.address() as AddressInfo).port
  function prepare(): void {
    service.engines.prepare(2)
    // To start a program while games run would hold up their moves.
    if (service.analysts !== service.engines) service.analysts.prepare(enginesForRooms(settings))
    // A part of the database may be damaged that games don't need.
    void service.gameBase.grow().catch(console.error)
    try {
      service.evaluations.learn(readBase('thoughts'))
    } catch (error) {
      console.error(error)
    }
  }
  const everywhere = settings.host === '0.0.0.0' || settings.host === '::'
  return { url: `http://${everywhere ? '127.0.0.1' : settings.host}:${port}`, missing: registry.missing(), prepare, close }
}

function openDevHelpers(service: Service, registry: Registry, faults: Faults, others: readonly Operations[]): Operations {
  const arrivals = new Arrivals()
  registry.interceptor = async (op, { uid }, body) => {
    arrivals.add({ at: service.clock.now(), op, uid, body })
    const fault = faults.take(op)
    if (!fault) return null
    if (fault.drop) return new Promise(() => {})
    if (fault.delay) await pause(service.clock, fault.delay)
    return fault.answer
  }
  return devOperations({ service, faults, arrivals, gifts: Object.assign({}, ...others.map((one) => one.gifts)) })
}
