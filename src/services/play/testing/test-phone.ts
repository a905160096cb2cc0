/*
 * Builds the app's room, matching and invitation parts for one user and joins them to a service in
 * the same process through a `TestLine`. Requests go through the line to the server, and pushes
 * come back through it to all three parts. Tests act through `play`, `cut` and `comeBack`, and
 * read `state`, `heard`, `opened` and `left` to see what the user would have met.
 */
import type { Clock } from '@/core/clock'
import type { ResultRecord } from '@/core/protocol/result'
import type { PushName, Route } from '@/core/protocol/socket-ops'
import { createMatchService } from '@/network/play/match-service'
import { createRoomService } from '@/network/play/room-service'
import { parseMoveCoords } from '@/rules/move-text'
import { InviteManager } from '../friends/invite-manager'
import { MatchController } from '../matching/match-controller'
import { RoomController } from '../room-controller'
import { checkActiveRoom } from '../ways/active-room'
import { TestLine } from './test-line'

/** An app's way to its game server. */
interface Server {
  enter(): void
  leave(): void
  ask(route: Route, body: object): Promise<ResultRecord>
}

/** The whole service, in the test's own process. */
export interface TestService {
  readonly clock: Clock
  connect(uid: number, push: (name: PushName, data: unknown, message?: string) => void): Server
  pass(ms: number): Promise<void>
}

/** A phone with what the app has for online games, and what its user sees of it. */
export class TestPhone {
  readonly uid: number
  readonly line: TestLine
  readonly rooms
  readonly lobby
  readonly room: RoomController
  readonly match: MatchController
  readonly invites: InviteManager
  /** The user's answer to a challenge, where no card asks him. */
  answerInvite: (signal: AbortSignal) => Promise<boolean> = async () => true
  /** Texts for the user, and what the room's page hears. */
  readonly heard: string[] = []
  /**
   * Matching adds plain room ids, invitations add urls.
   */
  readonly opened: string[] = []
  readonly left: string[] = []
  private readonly server: Server
  private readonly resumed = new Set<() => void>()

  constructor(service: TestService, uid: number) {
    const { clock } = service
    this.uid = uid
    // The callback reads `this.line` only when a push comes, so the line may be made after it;
    // `connect` itself must not push yet.
    this.server = service.connect(uid, (name, data, message) => this.line.push(name, data, message))
    this.line = new TestLine(clock, (route, body) => this.server.ask(route, body))
    const { pushes: client, sendMessage } = this.line
    const getUid = () => uid
    const notice = (text: string) => void this.heard.push(text)
    const ensureConnected = async () => {
      if (this.line.isCut) throw new Error('socket not connected')
    }
    this.rooms = createRoomService({ sendMessage })
    this.lobby = createMatchService({ sendMessage })
    this.room = new RoomController({
      clock, client, getUid,
      serviceNow: () => clock.now(),
      rooms: this.rooms,
      markRoomLeft: (roomID) => void this.left.push(roomID),
      probeConnection: () => {},
      // Usage events land among the texts: the event's name, followed by its stage if it has one.
      track: (event, fields) => notice([event, fields?.stage].filter(Boolean).join(' ')),
    })
    this.match = new MatchController({
      client, ensureConnected,
      match: this.lobby,
      subscribeResumed: (handler) => {
        this.resumed.add(handler)
        return () => this.resumed.delete(handler)
      },
      onMatched: ({ roomID }) => void this.opened.push(String(roomID)),
    })
    this.invites = new InviteManager({
      clock, client, getUid, notice, ensureConnected,
      rooms: this.rooms,
      forceReconnect: () => notice('reconnect'),
      checkActiveRoom: () => checkActiveRoom(this.rooms),
      navigateToRoom: (url) => void this.opened.push(url),
      openRoom: (url) => void this.opened.push(url),
      // Being in the very room that is asked about counts as busy, not being in another one.
      isBusy: (roomID) => this.state.roomID === roomID,
      findPerson: async () => ({ nickname: '棋友', avatar: '' }),
      fallbackInvite: (_invite, signal) => this.answerInvite(signal),
    })
    this.room.on('notice', ({ message }) => notice(message))
    this.room.on('moveRefused', ({ message }) => notice(message))
    this.room.on('networkSlow', () => notice('slow'))
    this.room.on('roomExit', ({ reason }) => notice(`exit ${reason}`))
    this.room.bind()
    // Comes last, so that whatever the server pushes on entering finds its listeners.
    this.server.enter()
  }

  get state() {
    return this.room.getState()
  }

  /** A move in coordinates. */
  readonly play = (move: string): boolean => {
    // An arrow function keeps `this`, so tests can take `play` out of the phone and call it alone.
    // Text that is no move gives false and never reaches the room.
    const points = parseMoveCoords(move)
    return points !== null && this.room.play(points)
  }

  cut(): void {
    // Cut before leaving, so that pushes caused by the leaving are lost too. Requests already
    // under way fail only by their time limit of ten seconds, new ones at once.
    this.line.isCut = true
    this.server.leave()
  }

  comeBack(): void {
    // The line has to work before `enter` and the resumed handlers, which may use it immediately.
    // A copy still travelling arrives after all if the line is back before its time.
    this.line.isCut = false
    this.server.enter()
    for (const handler of this.resumed) handler()
  }
}
