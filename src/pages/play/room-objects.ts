/*
 * Builds the controllers for rooms, matching and level entry, and hands them the app's services,
 * socket client and clock. Each call makes a new controller, but the services are shared
 * module-level objects, so the controllers work over the same socket client. For matching and
 * level entry, the caller also passes a callback that receives the room.
 */
import { systemClock } from '@/core/clock'
import { subscribeResumed } from '@/network/connection/resumed'
import { matchService } from '@/page-services'
import { GuankaEntryController, type EnteredRoom } from '@/services/play/matching/guanka-entry-controller'
import { MatchController, type FoundRoom } from '@/services/play/matching/match-controller'
import { RoomController } from '@/services/play/room-controller'
import { getSessionUid } from '@/utils/session'
import { trackEvent } from '@/utils/usage/track'
import { ensureSocketConnected, probeConnectionFromPage, roomResume, roomService, serviceTime, socketClient, soundPlayer } from '@/wiring'

/** One for each room page. */
export function createRoomController(): RoomController {
  return new RoomController({
    clock: systemClock,
    rooms: roomService,
    client: socketClient,
    getUid: getSessionUid,
    // Called on serviceTime itself, and anew each time the controller asks, so the time isn't
    // fixed at creation.
    serviceNow: () => serviceTime.now(),
    markRoomLeft: roomResume.markRoomLeft,
    // The result is dropped, so the controller can't wait for the probe or learn its outcome.
    probeConnection: () => void probeConnectionFromPage(),
    // Asks for the settings at each call instead of once at creation. The chat uses the same
    // setting to decide whether the messages of others get a bubble and a voice.
    countOppUnread: () => soundPlayer.getSettings().recvMsg,
    track: trackEvent,
  })
}

/** `onMatched` hears of a room once, when it is found. */
export function createMatchController(onMatched: (room: FoundRoom) => void): MatchController {
  return new MatchController({
    match: matchService,
    client: socketClient,
    ensureConnected: ensureSocketConnected,
    subscribeResumed,
    onMatched,
  })
}

/** `onEntered` hears of the room of a level when the user sits in it. */
export function createGuankaEntry(onEntered: (room: EnteredRoom) => void): GuankaEntryController {
  return new GuankaEntryController({
    clock: systemClock,
    match: matchService,
    rooms: roomService,
    client: socketClient,
    ensureConnected: ensureSocketConnected,
    onEntered,
  })
}
