import type { Clock } from '@/core/clock'
import { Newest, withLimit } from '@/core/late'
import { errorText, netLog } from './net-log'
import { hasConnectorLine, type RuntimeNetworkConfig } from './runtime-config'
import { pickLineForUid, toLine, type Line } from './server-lines'
import type { SocketClient } from './socket-client'

const callerWaitMs = 8000
const dialCapMs = 30_000
/** A line that was lost during a handshake doesn't finish it when it is back. */
const watchedDialCapMs = 10_000
/** So long it has once the line is known to be back. */
const lateDialMs = 3000
const lineWaitMs = 5000
/** With a line at hand, a newer one is worth only a short wait. */
const hintWaitMs = 1500
const probeMs = 3000
/** While a game runs: how often the line is asked, and how long it may say nothing. */
const watchMs = 2000
const silenceMs = 4300
/** A phone that slept runs all its timers at once: that is no silence. */
const lateTimerMs = 1000
const networkResumeMs = 400
const manualBusyMs = 3000
const reconnectDelaysMs = [1000, 2000, 4000, 8000, 16_000]
const backgroundDelayMs = 60_000
const offlineCheckMs = 15_000
/** One of the two sides meant it. */
const wantedDisconnects = ['io client disconnect', 'io server disconnect']

export interface ConnectionHooks {
  noteReconnectAttempt(): void
  noteReconnected(): void
  isManualBusy(): boolean
  setManualBusy(busy: boolean): void
  isOffline(): boolean
  isBackground(): boolean
  /** The connection is back and the session entered again. */
  onResumed(): void
}

interface ConnectionManagerOptions {
  clock: Clock
  client: Pick<SocketClient, 'connect' | 'disconnect' | 'markDisconnected' | 'getSocketId' | 'probe'>
  getRuntimeConfig(): RuntimeNetworkConfig
  /** true entered, false refused for good, null undecided. */
  performEnter(): Promise<boolean | null>
  /** An ended session is on its way to the login page. */
  isRedirectPending(): boolean
  hasStoredSession(): boolean
  /** Ends a stored session that has expired and answers false. */
  checkSessionOrRedirect(): boolean
  /** Waits for lines that are just being fetched. */
  waitWsConfigHint(ms: number): Promise<void>
  refetchWsLine(): Promise<boolean>
  storeChosenLines(lines: Line[]): void
  onNetwork(handler: (network: { online: boolean }) => void): void
  hooks: ConnectionHooks
}

/** What an HTTP login says about the game servers. */
interface LoginLines {
  data: { wsServers: readonly Line[]; uid?: unknown; userinfo?: { uid: unknown } }
}

interface Dial {
  done: Promise<void>
  isCurrent(): boolean
  /** Callers that stopped waiting while the dial went on. */
  gaveUp: number
}

/**
 * Keeps the app attached to the game server: dials, enters the user's session, and comes back after every loss.
 * Each dial, reconnect and disconnect makes the earlier ones late, so that their ends change nothing any more.
 */
export class ConnectionManager {
  private readonly options: ConnectionManagerOptions
  private ready = false
  private entered = false
  private entering: Promise<boolean | null> | null = null
  private dial: Dial | null = null
  private readonly dials = new Newest()
  /** Whether the views have been told of the present connection. */
  private announced = false

  private looping = false
  private readonly loops = new Newest()
  private stopLoopTimer = () => {}
  private stopBusyTimer = () => {}
  private stopNetworkTimer = () => {}
  private watchesNetwork = false
  /** How many games depend on the line. */
  private watchers = 0

  constructor(options: ConnectionManagerOptions) {
    this.options = options
  }

  isReady(): boolean {
    return this.ready
  }

  isEntered(): boolean {
    return this.entered
  }

  getSocketId(): string {
    return this.options.client.getSocketId()
  }

  /** Resolves on an open connection; whether the session could be entered shows in the answers of its requests. */
  async ensureConnected(): Promise<void> {
    if (this.options.isRedirectPending()) throw new Error('session redirect pending, retry after login')
    if (!this.ready) await this.waitFor(this.dial ?? this.startDial())
    await this.enter()
    if (this.looping && this.ready) this.succeed()
    else if (this.ready) this.options.hooks.noteReconnected()
  }

  private waitFor(dial: Dial): Promise<void> {
    return withLimit(dial.done, callerWaitMs, this.options.clock, () => {
      dial.gaveUp++
      return new Error(`连接游戏服超时（>${callerWaitMs}ms）：网络不可达或服务不可用`)
    })
  }

  /** After an answer that the session is gone. */
  recoverUserSession(): Promise<boolean | null> {
    this.entered = false
    return this.enter()
  }

  markEnterSuccess(): void {
    this.entered = true
  }

  private async enter(): Promise<boolean | null> {
    if (this.entered) return true
    if (this.entering) return this.entering
    const run = this.options.performEnter().catch((error: unknown) => {
      netLog('enter transport failure (inconclusive)', errorText(error))
      return null
    })
    this.entering = run
    const result = await run
    if (this.entering === run) this.entering = null
    return result
  }

  private startDial(): Dial {
    const dial = this.track(async (isCurrent) => {
      const config = await this.configWithLine()
      if (isCurrent()) await this.open(lineOf(config), isCurrent)
    })
    dial.done.catch(() => {
      if (dial.isCurrent()) this.autoReconnectLoop('dial-failed')
    })
    return dial
  }

  /** Callers join the work as the dial in progress. Overtaken by a newer one it fails, however it ends. */
  private track(work: (isCurrent: () => boolean) => Promise<void>): Dial {
    const isCurrent = this.dials.begin()
    const run = async () => {
      try {
        await work(isCurrent)
      } catch (error) {
        throw isCurrent() ? error : superseded()
      } finally {
        if (isCurrent()) this.dial = null
      }
      if (!isCurrent()) throw superseded()
      this.ready = true
    }
    const dial: Dial = { gaveUp: 0, isCurrent, done: Promise.resolve().then(run) }
    dial.done.then(() => this.acceptLate(dial), () => {})
    this.dial = dial
    return dial
  }

  private async open(line: Line, isCurrent: () => boolean): Promise<void> {
    const { client, clock } = this.options
    const capMs = this.watchers > 0 ? watchedDialCapMs : dialCapMs
    await withLimit(client.connect(line), capMs, clock, () => {
      if (isCurrent()) {
        netLog('dial hard cap reached, abandon handshake')
        client.disconnect()
      }
      return new Error(`连接游戏服超时（>${capMs}ms）：握手一直没有完成`)
    })
  }

  /** A connection that came after callers had given up still counts, and everybody hears of it. */
  private async acceptLate(dial: Dial): Promise<void> {
    if (dial.gaveUp === 0) return
    await this.enter()
    if (!dial.isCurrent() || !this.ready) return
    netLog('late connect accepted', dial.gaveUp)
    this.succeed()
  }

  private async configWithLine(): Promise<RuntimeNetworkConfig> {
    const { getRuntimeConfig, waitWsConfigHint, refetchWsLine } = this.options
    const known = getRuntimeConfig()
    if (known.useDemo) return known
    await waitWsConfigHint(hasConnectorLine(known) ? hintWaitMs : lineWaitMs)
    const hinted = getRuntimeConfig()
    if (hasConnectorLine(hinted)) return hinted
    if (hasConnectorLine(known)) return known
    await refetchWsLine().catch(() => false)
    const fetched = getRuntimeConfig()
    if (hasConnectorLine(fetched)) return fetched
    throw new Error('游戏服地址未配置：请先完成 HTTP 登录（getWsServer）或在 Storage 配置 wssRuntimeConfig.host/port')
  }

  /** Goes to this line, else to the stored one; the session is entered by the next `ensureConnected`. */
  reconnectConnector(host: string, port: number): Promise<void> {
    const { client, getRuntimeConfig } = this.options
    const fallback = getRuntimeConfig()
    this.reset()
    client.disconnect()
    const dial = this.track(async (isCurrent) => {
      try {
        await this.open({ host, port }, isCurrent)
      } catch (error) {
        if (!isCurrent() || !(fallback.useDemo || hasConnectorLine(fallback))) throw error
        await this.open(lineOf(fallback), isCurrent)
      }
    })
    return dial.done
  }

  /** The old connection belongs to the old user: it goes, whatever the answer says about lines. */
  async reconnectAfterHttpLogin({ data }: LoginLines): Promise<void> {
    const line = pickLineForUid(data.wsServers, data.uid ?? data.userinfo?.uid)
    const [usable] = line ? toLine(line.host, line.port) : []
    if (!usable) {
      this.disconnectConnector()
      this.autoReconnectLoop('login-without-line')
      const fault = line ? '返回的线路 host/port 无效' : '未返回可用游戏服线路：wsServers 为空'
      throw new Error(`getWsServer ${fault}`)
    }
    this.options.storeChosenLines([usable])
    await this.reconnectConnector(usable.host, usable.port).catch(() => this.ensureConnected())
  }

  disconnectConnector(): void {
    this.reset()
    this.dials.cancel()
    this.dial = null
    this.options.client.disconnect()
  }

  /** Every new connection begins without a session. */
  private reset(): void {
    this.ready = false
    this.entered = false
    this.entering = null
    this.announced = false
  }

  /** The transport lost the connection. */
  onIoDisconnect(reason: string): void {
    netLog('socket.io disconnect', { reason, wasReady: this.ready, wasEntered: this.entered })
    this.reset()
    this.options.client.markDisconnected()
    if (!wantedDisconnects.includes(reason)) this.autoReconnectLoop(`io-disconnect:${reason}`)
  }

  /** Tries until the connection is back; a visitor without a login has nothing to come back to. */
  autoReconnectLoop(cause: string): void {
    if (this.looping || !this.mayReconnect()) return
    netLog('start auto-reconnect loop', cause)
    this.looping = true
    void this.loopStep(0, this.loops.begin())
  }

  private restartLoop(cause: string): void {
    this.stopLoop()
    this.autoReconnectLoop(cause)
    if (!this.looping) this.options.hooks.noteReconnected()
  }

  private stopLoop(): void {
    this.stopLoopTimer()
    this.loops.cancel()
    this.looping = false
  }

  private async loopStep(step: number, isCurrent: () => boolean): Promise<void> {
    const { clock, hooks } = this.options
    const again = (next: number, ms: number) => {
      this.stopLoopTimer = clock.after(ms, () => void this.loopStep(next, isCurrent))
    }
    if (!this.mayReconnect()) {
      this.stopLoop()
      hooks.noteReconnected()
      return
    }
    if (!this.ready && hooks.isOffline()) return again(step, offlineCheckMs)
    if (!this.ready) hooks.noteReconnectAttempt()
    await this.ensureConnected().catch(() => {})
    if (!isCurrent()) return
    const delay = reconnectDelaysMs[this.watchers > 0 ? 0 : Math.min(step, reconnectDelaysMs.length - 1)] ?? 0
    again(step + 1, hooks.isBackground() ? Math.max(delay, backgroundDelayMs) : delay)
  }

  private mayReconnect(): boolean {
    const { getRuntimeConfig, isRedirectPending, hasStoredSession } = this.options
    return !getRuntimeConfig().useDemo && !isRedirectPending() && hasStoredSession()
  }

  private succeed(): void {
    this.stopLoop()
    this.stopBusyTimer()
    this.options.hooks.noteReconnected()
    this.announceResumed()
  }

  /** Once for each connection, however many ways led to it. */
  announceResumed(): void {
    if (this.announced || !this.ready) return
    this.announced = true
    netLog('connection resumed')
    this.options.hooks.onResumed()
  }

  /** The user, or a probe, doesn't want to wait for the next attempt. */
  forceReconnectNow({ dropCurrent = false } = {}): void {
    const { clock, hooks } = this.options
    if (hooks.isManualBusy()) return
    hooks.setManualBusy(true)
    this.stopBusyTimer()
    this.stopBusyTimer = clock.after(manualBusyMs, () => hooks.setManualBusy(false))
    if (dropCurrent && (this.ready || this.dial)) {
      netLog('drop current socket before reconnect', this.getSocketId())
      this.disconnectConnector()
    }
    this.restartLoop(dropCurrent ? 'drop-current' : 'manual')
  }

  async probeConnection(ms: number): Promise<'offline' | 'dead' | 'ok'> {
    const id = this.ready ? this.getSocketId() : ''
    if (!id) return 'offline'
    const alive = await this.options.client.probe(ms)
    if (!this.ready || this.getSocketId() !== id) return 'offline'
    return alive ? 'ok' : 'dead'
  }

  /** For as long as somebody's time depends on it, a line that has died is noticed within seconds. The answer ends it. */
  watchLine(): () => void {
    const { clock, client } = this.options
    let watched = ''
    let stopAsking = () => {}
    let stopWaiting = () => {}
    const wait = () => {
      stopWaiting()
      const due = clock.now() + silenceMs
      stopWaiting = clock.after(silenceMs, () => {
        const isSilent = clock.now() < due + lateTimerMs && watched === this.getSocketId() && this.ready
        watched = ''
        if (isSilent) this.forceReconnectNow({ dropCurrent: true })
      })
    }
    const ask = async () => {
      stopAsking = clock.after(watchMs, () => void ask())
      const id = this.ready ? this.getSocketId() : ''
      if (id && id !== watched) wait()
      watched = id
      if (id && (await client.probe(silenceMs)) && id === watched) wait()
    }
    this.watchers++
    void ask()
    return () => {
      this.watchers--
      stopAsking()
      stopWaiting()
      watched = ''
    }
  }

  /** The app is in the foreground again, or the network back: what was connected may be dead by now. */
  async verifyAndResumeConnection(): Promise<void> {
    const { checkSessionOrRedirect, getRuntimeConfig, client } = this.options
    const config = getRuntimeConfig()
    if (!checkSessionOrRedirect() || config.useDemo || !hasConnectorLine(config)) return
    if (this.ready && this.getSocketId()) {
      if ((await this.probeConnection(probeMs)) !== 'dead') return
      netLog('resume probe dead → drop current socket & reconnect')
      this.forceReconnectNow({ dropCurrent: true })
      return
    }
    if (this.ready) {
      this.reset()
      client.markDisconnected()
    }
    if (this.looping) return this.restartLoop('foreground')
    await this.ensureConnected().then(() => this.announceResumed(), () => {})
  }

  initNetworkResumeReconnect(): void {
    if (this.watchesNetwork) return
    this.watchesNetwork = true
    this.options.onNetwork(({ online }) => {
      this.stopNetworkTimer()
      if (online) this.stopNetworkTimer = this.options.clock.after(networkResumeMs, () => this.onNetworkBack())
    })
  }

  /** The service answers others again: the next attempt needn't wait. */
  hurry(): void {
    this.renewDial()
    if (this.looping && !this.ready) this.restartLoop('line-back')
  }

  private renewDial(): void {
    const { dial } = this
    if (dial) this.options.clock.after(lateDialMs, () => void (this.dial === dial && this.options.client.disconnect()))
  }

  private onNetworkBack(): void {
    this.renewDial()
    if (this.looping) this.restartLoop('network-resume')
    else void this.verifyAndResumeConnection()
  }
}

function lineOf(config: RuntimeNetworkConfig): Line {
  return config.useDemo ? { host: 'demo-host', port: 0 } : { host: config.connectorHost, port: config.connectorPort }
}

function superseded(): Error {
  return new Error('dial superseded')
}
