/*
 * Derives from the game's state and the page's arguments what the room shows: its mode, its phase
 * and who sits on which side. Until the play data is there the arguments have to do, and
 * afterwards the room's own data decides. Everything is computed and nothing is stored, so a
 * change of `game.state` reaches all readers at once.
 */
import { computed, proxyRefs } from 'vue'
import { otherSide } from '@/rules/board'
import { defaultMatchTimeRule, normalizeMatchTimeRule } from '@/services/play/clock/time-rule'
import { playDataStep, roomPlayStatus } from '@/services/play/play-data'
import { pickRedBlack, sameId } from '@/services/play/players/room-player'
import { ratedRoomHint, roomModeOf, roomTypeFriend, roomTypeLevel, roomTypeRated, type RoomMode } from '@/services/play/room-mode'
import type { RoomArgs } from '@/services/play/ways/room-args'
import type { RoomGame } from './room-game'

export type RoomTable = ReturnType<typeof useRoomTable>
export type RoomPhase = 'entering' | 'waiting' | 'watching' | 'playing' | 'finished'

const modes: readonly RoomMode[] = [roomTypeRated, roomTypeLevel, roomTypeFriend]

export function readRoomMode(mode?: string): RoomMode {
  // An unknown or missing mode counts as rated.
  return modes.find((known) => known === mode) ?? roomTypeRated
}

/** What kind of room the page shows, who sits where, and how far they are. */
export function useRoomTable(game: RoomGame, args: RoomArgs) {
  const playData = computed(() => game.state.playData)
  const roomMode = computed(() => {
    const { playData: room, roomID } = game.state
    // The room's type leads once it is known; the argument, or else a hint from the room's ID,
    // goes along with it.
    return room ? roomModeOf(room.roomType, args.mode || ratedRoomHint(roomID)) : readRoomMode(args.mode)
  })
  // With play data, whoever has no side is a spectator, whatever the arguments said.
  const isSpectator = computed(() => (playData.value ? game.state.mySide === null : args.role === '3'))
  /** Whoever watches sits with red. */
  const bottomSide = computed(() => game.state.mySide ?? (args.flip === '1' ? 'black' : 'red'))
  const players = computed(() => pickRedBlack(playData.value))

  // The order matters: an end counts before anything else, and a friend room that waits says so to
  // its spectators too, before they are told apart from players.
  const roomPhase = computed((): RoomPhase => {
    if (game.state.gameOver) return 'finished'
    if (!playData.value) return 'entering'
    if (roomMode.value === roomTypeFriend && roomPlayStatus(playData.value) === 'waiting') return 'waiting'
    return isSpectator.value ? 'watching' : 'playing'
  })

  return proxyRefs({
    roomMode,
    isClubTable: computed(() => playData.value?.roomType === 'QS'),
    isSpectator,
    roomPhase,
    bottomSide,
    /** Below and above the board. */
    meSlot: computed(() => players.value[bottomSide.value]),
    oppSlot: computed(() => players.value[otherSide(bottomSide.value)]),
    /** Null while nobody knows it. */
    oppOnline: computed(() => {
      const uid = players.value[otherSide(bottomSide.value)]?.uid ?? ''
      // What was told last about this player goes before the play data. `??` lets a false stand,
      // so offline isn't mistaken for unknown.
      return game.state.playerOnlineByUid[uid] ?? playData.value?.players.find((player) => sameId(player?.uid, uid))?.isLogin ?? null
    }),
    movesIndex: computed(() => playDataStep(playData.value) ?? 0),
    spectateCount: computed(() => Math.max(0, (playData.value?.observesLength ?? 0) + game.state.spectatorDelta)),
    /** Null for a friend room that has none yet. */
    timeRule: computed(() => {
      const rule = playData.value?.time_rule
      return rule ? normalizeMatchTimeRule(rule) : roomMode.value === roomTypeFriend ? null : defaultMatchTimeRule
    }),
  })
}
