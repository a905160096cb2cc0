import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { isPlainObject, memberOf } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import { voteTypes, type AskType, type PlayData, type VoteType } from '@/core/protocol/room'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'

export type RoomVotes = ReturnType<typeof useRoomVotes>

const answerSeconds = 10
const startCounts = 3

export const voteNames: Readonly<Record<VoteType, string>> = { [voteTypes.takeBack]: '悔棋', [voteTypes.draw]: '求和', [voteTypes.resign]: '认输' }
/** Plies before each can be asked for; earlier ones are likely to be refused, and nobody resigns so soon. */
export const votePlies: Readonly<Record<VoteType, number>> = { [voteTypes.takeBack]: 7, [voteTypes.draw]: 13, [voteTypes.resign]: 13 }

/** Where the room counts how often each may still be asked for. */
const counts = {
  [voteTypes.takeBack]: 'vote_undo_last_count',
  [voteTypes.draw]: 'vote_peace_last_count',
} as const satisfies Record<AskType, keyof PlayData>

/** A request, with the seconds that are left for its answer. */
export interface VotePrompt {
  type: AskType
  seconds: number
}

/** Take-backs, draws and resignations: what the user asks for, and what the other one asks of him. */
export function useRoomVotes(game: RoomGame, table: RoomTable) {
  const { ctrl } = game
  /** The user's own. */
  const voteWait = ref<VotePrompt | null>(null)
  /** The other player's. */
  const votePrompt = ref<VotePrompt | null>(null)
  /** Asked about before it is sent. */
  const voteConfirm = ref<VoteType | null>(null)
  let stopWait = () => {}
  let stopPrompt = () => {}

  function openVoteWait(type: AskType): void {
    closeVoteWait()
    voteWait.value = { type, seconds: answerSeconds }
    stopWait = countDown((seconds) => {
      if (seconds > 0) voteWait.value = { type, seconds }
      else closeVoteWait()
    })
  }

  function closeVoteWait(): void {
    stopWait()
    voteWait.value = null
  }

  function openVotePrompt(type: AskType): void {
    clearVotePrompt()
    votePrompt.value = { type, seconds: answerSeconds }
    stopPrompt = countDown((seconds) => {
      if (seconds > 0) votePrompt.value = { type, seconds }
      else void finishVotePrompt(false)
    })
  }

  function clearVotePrompt(): void {
    stopPrompt()
    votePrompt.value = null
  }

  async function finishVotePrompt(agree: boolean): Promise<void> {
    const type = votePrompt.value?.type
    clearVotePrompt()
    if (!type) return
    // The room tells what has come of it.
    await ctrl.voteApplyResponse(type, agree).catch(() => undefined)
    await ctrl.syncPlayData()
  }

  async function submitVote(type: VoteType): Promise<void> {
    if (table.roomPhase !== 'playing') return
    const isEarly = table.movesIndex > 0 && table.movesIndex < votePlies[type]
    if (isEarly && type === voteTypes.resign) return toast(`不足${votePlies[type]}回合暂不能认输`)
    if (isEarly) toast(`当前回合较少，${voteNames[type]}可能被拒绝`)
    try {
      const reply = await ctrl.voteRequest(type)
      if (!succeeded(reply)) toast(reply.message || '操作失败')
      else if (type === voteTypes.resign) toast('已提交')
      else if (table.roomPhase === 'playing') openVoteWait(type)
    } catch (error) {
      toast(toUserErrorText(error))
    }
  }

  const stopListening = ctrl.onVoteApply(({ errno, message, data }) => {
    if (Number(errno ?? 0) !== 0) return message ? toast(message) : undefined
    if (!isPlainObject(data) || table.roomPhase !== 'playing') return
    const type = memberOf(Object.values(voteTypes), data.type)
    if ('result' in data) {
      const isRefused = String(data.agree) === 'false'
      closeVoteWait()
      toast(`对方${isRefused ? '不同意' : '同意'}${voteNames[type ?? voteTypes.takeBack]}`)
      void ctrl.syncPlayData()
    } else if (type && type !== voteTypes.resign) openVotePrompt(type)
  })

  function closeAll(): void {
    closeVoteWait()
    clearVotePrompt()
    voteConfirm.value = null
  }

  watch(() => table.roomPhase, closeAll)
  onScopeDispose(() => {
    stopListening()
    closeAll()
  })

  /** One less while the own request waits: the record may not know of it yet. */
  function timesLeft(type: AskType): number {
    const left = game.state.playData?.[counts[type]]?.[game.state.mySide === 'black' ? 1 : 0] ?? startCounts
    return Math.max(0, left - (voteWait.value?.type === type ? 1 : 0))
  }

  return proxyRefs({
    voteWait,
    votePrompt,
    voteConfirm,
    huiqiTimes: computed(() => timesLeft(voteTypes.takeBack)),
    qiuheTimes: computed(() => timesLeft(voteTypes.draw)),
    submitVote,
    confirmThenVote: (type: VoteType) => void (voteConfirm.value = type),
    onVoteConfirm(confirmed: boolean): void {
      const type = voteConfirm.value
      voteConfirm.value = null
      if (confirmed && type) void submitVote(type)
    },
    closeVoteWait,
    finishVotePrompt,
  })
}

/** Tells the seconds that are left, down to 0. */
function countDown(tell: (seconds: number) => void): () => void {
  let stop = () => {}
  const wait = (seconds: number) => {
    stop = systemClock.after(1000, () => {
      if (seconds > 1) wait(seconds - 1)
      tell(seconds - 1)
    })
  }
  wait(answerSeconds)
  return () => stop()
}
