import { pushKick } from '@/core/protocol/routes'
import type { PushName, Pushes } from '@/core/protocol/socket-ops'
import type { Login } from './login'
import { Outbox } from './outbox'

/** One open socket of an app. */
export interface Connection {
  /** Who entered on it; null until then. */
  login: Login | null
  /** The service's address as this app reaches it. */
  address: string
  /** Where it comes from, as in requests. */
  asker?: string
  /** `message` is shown by the app. */
  send(name: PushName, data: unknown, message?: string): void
  /** Ends it for good: the app starts no new connection by itself. */
  close(): void
  /** Cuts the line, as a dead network would. */
  drop(): void
}

/** The open sockets, and the pushes that go out on them. */
export class Connections {
  readonly outbox = new Outbox()
  private readonly entered = new Map<number, Set<Connection>>()
  private readonly watchers = new Set<(uid: number, online: boolean) => void>()
  private readonly greeters = new Set<(uid: number, connection: Connection) => void>()

  /** Binds the connection to a login. Sockets of the account's other logins are told and closed. */
  enter(connection: Connection, login: Login): void {
    if (connection.login?.uid !== login.uid) this.leave(connection)
    connection.login = login
    const all = this.entered.get(login.uid) ?? new Set()
    const first = all.size === 0
    all.add(connection)
    this.entered.set(login.uid, all)
    for (const other of [...all]) {
      if (other.login?.id === login.id) continue
      this.leave(other)
      other.send(pushKick, null)
      other.close()
    }
    if (first) this.tell(login.uid, true)
    for (const greeter of this.greeters) greeter(login.uid, connection)
  }

  /** The sockets of an ended login stay open, but nobody is entered on them. */
  endLogin(login: Login): void {
    for (const connection of this.of(login.uid)) if (connection.login?.id === login.id) this.leave(connection)
  }

  of(uid: number): Connection[] {
    return [...(this.entered.get(uid) ?? [])]
  }

  isOnline(uid: number): boolean {
    return this.entered.has(uid)
  }

  /** Called when the first socket of an account enters and when its last one is gone. */
  onPresence(watcher: (uid: number, online: boolean) => void): void {
    this.watchers.add(watcher)
  }

  /** Called for every socket that enters. */
  onEnter(greeter: (uid: number, connection: Connection) => void): void {
    this.greeters.add(greeter)
  }

  /**
   * Pushes leave after the answer of the request that caused them. What one socket has asked for goes to it alone,
   * or to the others of the account once it is closed.
   */
  push<N extends PushName>(uid: number, name: N, data: Pushes[N], asker?: Connection): void {
    const audience = () => {
      const all = this.of(uid)
      return asker && all.includes(asker) ? [asker] : all
    }
    this.pushTo(audience, name, () => data)
  }

  /** A push with a sentence for the user. */
  announce<N extends PushName>(uid: number, name: N, data: Pushes[N], message: string): void {
    this.pushTo(() => this.of(uid), name, () => data, message)
  }

  /** The same for whoever is there when it leaves, to each what concerns him. */
  pushTo<N extends PushName>(
    audience: () => Iterable<Connection>, name: N, dataFor: (connection: Connection) => Pushes[N], message?: string,
  ): void {
    this.outbox.add(() => {
      for (const connection of audience()) connection.send(name, dataFor(connection), message)
    })
  }

  /** Nobody is entered on the connection any more. */
  leave(connection: Connection): void {
    const uid = connection.login?.uid
    connection.login = null
    const all = uid === undefined ? undefined : this.entered.get(uid)
    if (uid === undefined || !all?.delete(connection) || all.size > 0) return
    this.entered.delete(uid)
    this.tell(uid, false)
  }

  private tell(uid: number, online: boolean): void {
    for (const watcher of this.watchers) watcher(uid, online)
  }
}
