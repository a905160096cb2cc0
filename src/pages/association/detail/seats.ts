/*
 * Decides what a tap on a club's table leads to: opening it, sitting down, watching, a player's
 * profile, an offer to join the club or a question for the password. `begin` chooses from the
 * user's standing and the state of the table. Requests to open or enter a table go through `run`,
 * which holds `busy` meanwhile. For a locked table the intent waits in `wish` until `answer` goes
 * on with it or `cancel` drops it.
 */
import { proxyRefs, ref } from 'vue'
import { ensureNoUnfinishedGame } from '@/components/play/unfinished-game'
import { openProfile } from '@/components/user/user-pages'
import { textOf } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import { words } from '@/core/protocol/words'
import { toast } from '@/kit/dialogs'
import { preparePage, usePage } from '@/kit/pages'
import { idle } from '@/kit/screen/frames'
import type { ClubTable } from '@/network/members/club-rows'
import { toUserErrorText } from '@/network/user-error-text'
import { roomTypeFriend } from '@/services/play/room-mode'
import { roomPagePath, roomUrl } from '@/services/play/ways/room-args'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { isTopPage } from '@/utils/navigation'
import { queueModal } from '@/utils/modal-queue'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, requireLogin, roomService } from '@/wiring'
import type { Club } from './club'

/** Of a table; `middle` takes whichever is free. */
export type Place = 'red' | 'black' | 'middle'

/** What the password of a locked table is wanted for. */
type Wish = { roomID: string } | { index: number; role: 1 | 2 }

interface Neighbours {
  club: Club
  updateSeats(): Promise<void>
  join(): Promise<void>
}

/**
 * `role: '3'` is passed for watching and `seated: '1'` when the user already has a seat in the
 * room.
 */
const roomPage = (roomID: string, facts: { role?: '3'; seated?: '1' } = {}) => openRoomPage(roomUrl({ mode: roomTypeFriend, roomID, ...facts }))

/** The way to a table: members play, everybody else watches. */
export function useSeats(numbers: string, { club, updateSeats, join: joinClub }: Neighbours) {
  const page = usePage()
  const wish = ref<Wish | null>(null)
  const busy = ref(false)
  void idle().then(() => preparePage(roomPagePath))

  function begin(table: ClubTable, index: number, place: Place): void {
    // `resume` repeats the same tap, so after a login the whole choice is made anew.
    if (busy.value || !requireLogin({ resume: () => begin(table, index, place) })) return
    // Just plain members are asked for the password: managers pass without it, and others don't
    // get as far as a seat.
    const isLocked = Boolean(table.tableInfo?.password) && club.isMember && !club.isManager
    // At a table in use `middle` never counts as free, so a visitor who taps there watches instead
    // of being asked to join.
    const isFree = !table.playing || (place !== 'middle' && !table.playing.players[place === 'red' ? 0 : 1])
    if (club.isVisitor && isFree) return void offerSeat(table, index, place)
    if (!table.playing) {
      // At a new table `middle` gets role 1, the same as red.
      const seat = { index, role: place === 'black' ? 2 : 1 } as const
      if (isLocked) wish.value = seat
      else void run(() => open(seat), '建桌失败')
      return
    }
    const { roomID, players: [red, black] } = table.playing
    const tapped = place === 'middle' ? null : place === 'red' ? red : black
    // The order matters: the user's own game comes first, then a full table is watched whichever
    // player was tapped. A profile opens only while the other seat is empty. With red taken and
    // black free, a member who taps black goes on to the room.
    if ([red, black].some((player) => player?.uid === currentUid())) void roomPage(roomID, { seated: '1' })
    else if (red && black) void roomPage(roomID, { role: '3' })
    else if (tapped) openProfile(tapped.uid)
    else if (!club.isMember) void roomPage(roomID, { role: '3' })
    else if (isLocked) wish.value = { roomID }
    else void run(() => roomPage(roomID), '进房失败')
  }

  /** A visitor may sit down as soon as he is a member; at a table in use he may watch instead. */
  async function offerSeat(table: ClubTable, index: number, place: Place): Promise<void> {
    // Tells closing the dialog from pressing its other button, which at a table in use means
    // watching.
    let isDismissed = false
    const isWanted = await queueModal({
      content: table.playing ? '加入棋社后才能入座' : '加入棋社后才能开桌',
      confirmText: '加入并入座',
      cancelText: table.playing ? '旁观' : '取消',
      onDismiss: () => void (isDismissed = true),
    })
    if (isDismissed) return
    if (!isWanted) return void (table.playing && roomPage(table.playing.roomID, { role: '3' }))
    // `joinClub` reports nothing back, so `club` is read afterwards; `begin` then repeats its
    // checks, including the one for a password.
    await joinClub()
    if (club.isMember) begin(table, index, place)
  }

  async function open({ index, role }: { index: number; role: 1 | 2 }, password = ''): Promise<void> {
    const reply = await roomService.createHydzRoom({ numbers, role, tableIndex: index, type: 'QS', ...(password && { password }) })
    // A successful reply without a room ID counts as a failure too.
    const roomID = succeeded(reply) ? textOf(reply.data?.roomID) : ''
    if (!roomID) {
      toast(reply.message || '建桌失败')
      // The table may have been locked a moment ago.
      return updateSeats()
    }
    // Somebody else was faster: the other seat may be free.
    await roomPage(roomID, reply.message.includes(words.tableTaken) ? {} : { seated: '1' })
  }

  // Needed only with a password; for an unlocked table `begin` opens the room page directly.
  async function join(roomID: string, password: string): Promise<void> {
    const reply = await roomService.joinRoom({ roomID: Number(roomID), password })
    if (succeeded(reply)) await roomPage(roomID, { seated: '1' })
    else toast(reply.message || '进房失败')
  }

  // Sets `busy` before the first wait, so that `begin` ignores further taps, and clears it even
  // when `act` fails or is skipped. The page is looked at twice because the user may leave during
  // either wait.
  async function run(act: () => Promise<void>, failure: string): Promise<void> {
    busy.value = true
    try {
      await ensureSocketConnected()
      // Who went elsewhere while it took its time doesn't want the seat any more.
      if (isTopPage(page) && (await ensureNoUnfinishedGame('离开并入座')) && isTopPage(page)) await act()
    } catch (error) {
      toast(toUserErrorText(error, failure))
    } finally {
      busy.value = false
    }
  }

  return proxyRefs({
    begin,
    /** A password is asked for. */
    asking: wish,
    cancel: () => void (wish.value = null),
    // The wish is cleared before the request, so the question is over whatever the reply; after a
    // wrong password the table has to be tapped again.
    answer(password: string): void {
      const { value: wanted } = wish
      wish.value = null
      if (!wanted) return
      if ('roomID' in wanted) void run(() => join(wanted.roomID, password), '进房失败')
      else void run(() => open(wanted, password), '建桌失败')
    },
  })
}
